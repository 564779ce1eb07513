/** Manager check-ins on the Teams screen, and the pet's offer of one. */
import type { checkIns as english } from '../en/check-ins';

/**
 * Supplies the Brazilian Portuguese wording for the check-in form, its history, its weekly
 * invitation and the messages around them. The Record type takes its keys from the English part,
 * so a key that exists there but not here stops the build, and so does a key only this object has.
 * The type sees each value merely as a string, so a misspelled placeholder still compiles.
 * index.ts spreads this object right after teams. Keys must therefore stay distinct across the
 * parts, because a later spread silently replaces an equal key from an earlier one.
 */
export const checkIns: Record<keyof typeof english, string> = {
  'teams.checkIn.title': 'Check-ins com a Gestão',
  'teams.checkIn.description':
    'Reflexões opcionais, no seu tempo, que vão para o painel do Teams da sua organização.',
  'teams.checkIn.loading': 'Carregando os check-ins...',
  'teams.checkIn.action.sync': 'Sincronizar',
  'teams.checkIn.action.syncNow': 'Sincronizar agora',
  'teams.checkIn.action.syncTooltip': 'Sincronizar os check-ins',
  'teams.checkIn.action.checkInNow': 'Fazer um check-in agora',
  'teams.checkIn.action.retry': 'Tentar de novo',

  'teams.checkIn.unavailable.title': 'Check-ins indisponíveis por enquanto',
  'teams.checkIn.unavailable.secureStorage':
    'O armazenamento seguro deste computador não está acessível. Sem ele, não dá para abrir nem guardar suas reflexões com segurança.',
  'teams.checkIn.unavailable.employeeIdentityRequired':
    'Para enviar reflexões ao painel do Teams da sua organização, é preciso registrar antes sua identidade na empresa.',
  'teams.checkIn.unavailable.generic': 'Os check-ins não estão disponíveis neste computador agora.',
  'teams.checkIn.syncing.title': 'Sincronizando os ajustes de check-in',
  'teams.checkIn.syncing.body':
    'A configuração dos check-ins e o aviso de quem pode vê-los estão chegando do painel do Teams da sua organização. Quando terminar, você já pode enviar check-ins e receber os convites semanais.',
  'teams.checkIn.toast.submitted': 'Check-in compartilhado.',
  'teams.checkIn.toast.paused': 'Convites semanais em pausa neste computador.',
  'teams.checkIn.toast.resumed': 'Os convites semanais voltaram.',
  'teams.checkIn.acknowledgement.title': 'Valeu por compartilhar',
  'teams.checkIn.acknowledgement.default': 'Seu check-in foi compartilhado com a sua organização.',

  'teams.checkIn.error.syncTitle': 'Erro ao sincronizar os check-ins',
  'teams.checkIn.error.failedToLoad': 'Não deu para carregar os check-ins.',
  'teams.checkIn.error.submitNotAvailable':
    'Este computador não pode compartilhar check-ins agora. Sincronize e tente de novo.',
  'teams.checkIn.error.submitFailed': 'Não deu para compartilhar seu check-in. Tente de novo.',
  'teams.checkIn.error.pauseNotAvailable':
    'Não dá para pausar os convites semanais agora. Sincronize e tente de novo.',
  'teams.checkIn.error.pauseFailed': 'Não deu para salvar a preferência dos convites.',
  'teams.checkIn.error.historyLoadFailed': 'Não deu para carregar suas reflexões.',
  'teams.checkIn.error.historyLoadOlderFailed': 'Não deu para carregar as reflexões mais antigas.',
  'teams.checkIn.aria.dismissMessage': 'Fechar a mensagem',
  'teams.checkIn.aria.dismissAcknowledgement': 'Fechar o agradecimento',
  'teams.checkIn.aria.dismissError': 'Fechar o erro',

  'teams.checkIn.banner.weeklyReflection': 'Reflexão da semana: {weekday}',
  'teams.checkIn.banner.subtitle': 'Que tal contar como está indo a sua semana?',
  'teams.checkIn.banner.dismissAria': 'Dispensar a reflexão da semana',
  'teams.checkIn.banner.dismissTitle': 'Dispensar',
  'teams.checkIn.banner.later': 'Mais tarde',

  'teams.checkIn.pause.title': 'Convites semanais',
  'teams.checkIn.pause.pausedDescription':
    'Os convites semanais estão em pausa neste computador. Você ainda pode clicar em Fazer um check-in agora quando quiser. A pausa não gera relatório nem aviso no painel do Teams da sua organização.',
  'teams.checkIn.pause.activeDescription':
    'O mascote oferece o check-in semanal da sua organização quando o Burrowly está aberto no dia escolhido pela equipe. A pausa vale só para esse convite.',
  'teams.checkIn.pause.resume': 'Voltar a receber convites',
  'teams.checkIn.pause.pause': 'Pausar os convites',

  'teams.checkIn.form.badge': 'Check-in opcional',
  'teams.checkIn.form.revision': 'Revisão {revision}',
  'teams.checkIn.form.feelingQuestion': 'Como você está?',
  'teams.checkIn.form.supportBadge': 'Pedido de apoio',
  'teams.checkIn.form.noteLabel': 'Comentário (opcional)',
  'teams.checkIn.form.errorSelectFeeling': 'Primeiro, conte como você está.',
  'teams.checkIn.form.errorSettingsRequired':
    'Os ajustes de check-in ainda estão sincronizando. Tente de novo daqui a pouco.',
  'teams.checkIn.form.submit': 'Compartilhar',
  'teams.checkIn.form.submitting': 'Compartilhando...',

  'teams.checkIn.feeling.good': 'Bem',
  'teams.checkIn.feeling.steady': 'Sob controle',
  'teams.checkIn.feeling.stretched': 'No limite',
  'teams.checkIn.feeling.struggling': 'Está difícil',
  'teams.checkIn.feeling.need_support': 'Preciso de apoio',

  'teams.checkIn.timeline.title': 'Suas reflexões até aqui',
  'teams.checkIn.timeline.subtitle': 'Só para ler, sem alterações',
  'teams.checkIn.timeline.errorTitle': 'Não deu para carregar suas reflexões',
  'teams.checkIn.timeline.retryHistory': 'Carregar de novo',

  'teams.checkIn.history.emptyTitle': 'Nenhuma reflexão enviada ainda',
  'teams.checkIn.history.emptyDescription':
    'Quando você fizer um check-in opcional, ele fica registrado aqui, sem poder ser alterado, e aparece no painel do Teams da sua organização.',
  'teams.checkIn.history.noNote': 'Sem comentário',
  'teams.checkIn.history.loadOlder': 'Carregar reflexões mais antigas',
  'teams.checkIn.history.loadingOlder': 'Carregando reflexões mais antigas...',
  'teams.checkIn.history.revBadge': 'rev {revision}',

  'teams.checkIn.weekday.0': 'domingo',
  'teams.checkIn.weekday.1': 'segunda-feira',
  'teams.checkIn.weekday.2': 'terça-feira',
  'teams.checkIn.weekday.3': 'quarta-feira',
  'teams.checkIn.weekday.4': 'quinta-feira',
  'teams.checkIn.weekday.5': 'sexta-feira',
  'teams.checkIn.weekday.6': 'sábado',
  'teams.checkIn.relativeDate.today': 'Hoje',
  'teams.checkIn.relativeDate.yesterday': 'Ontem',
  'teams.checkIn.relativeDate.daysAgo': 'Há {count} dias',
  'teams.checkIn.kept':
    'Sua resposta está guardada aqui e será compartilhada assim que der para falar com sua organização.',
  'teams.checkIn.late': 'Sua última resposta chegou tarde demais',
  'teams.checkIn.lateWhy':
    'Sua organização mudou a pergunta nesse meio-tempo, então a resposta não pôde ser compartilhada.',
  'teams.checkIn.lateNote': 'Sua nota fica guardada para a próxima pergunta.',
  'teams.checkIn.over': 'Este check-in não está mais pendente.',
  'teams.checkIn.changed':
    'Sua organização acabou de mudar este check-in. Dê mais uma olhada e compartilhe sua resposta.',
  'teams.checkIn.unreadable':
    'O Burrowly não entende os check-ins da sua organização. Atualizar o Burrowly pode ajudar.',
  'teams.checkIn.paused':
    'Por enquanto, o mascote não pergunta nada neste computador. Ninguém na sua organização fica sabendo da pausa.',
};
