/** How the pet speaks as an assistant, what it remembers, and why it has no answer. */
import type { assistant as english } from '../en/assistant';

/**
 * Supplies the Brazilian Portuguese texts for personality, stored conversations and failed
 * answers. Settings texts talk about the pet; the `talk` and `model` texts are the pet speaking in
 * the first person. The storage limits (200 messages, 30 days, 512 KiB, 24 for context) are fixed
 * words here, and 200 recurs in both counters, so a changed limit needs each text edited.
 * Portuguese marks the plural, hence two counters: 1 mensagem, 2 mensagens. `assistant.missed`
 * reports known failures, `assistant.maybeMissed` an unknown outcome. `{advice}` follows a full
 * stop and must be a whole sentence. “Provedores” and Central de controle must match the labels on
 * screen.
 */
export const assistant: Record<keyof typeof english, string> = {
  'settings.personality.eyebrow': 'Conversa',
  'settings.personality.title': 'Personalidade do pet',
  'settings.personality.description':
    'Dê ao seu pet um jeito próprio de falar, sem mudar o que ele sabe fazer.',
  'settings.personality.saveHint': 'Fica salvo neste computador e vale a partir da próxima resposta.',
  'settings.personality.save': 'Salvar personalidade',
  'settings.personality.boundary.title': 'Só muda o jeito de falar',
  'settings.personality.boundary.description':
    'Aqui você escolhe as palavras e o tratamento. As regras do aplicativo, as permissões, os recursos disponíveis e seus resultados sempre valem mais.',
  'settings.personality.petName.title': 'Nome do pet',
  'settings.personality.petName.description': 'O nome pelo qual seu pet atende.',
  'settings.personality.tone.title': 'Tom',
  'settings.personality.tone.description': 'O clima das respostas: calmo, brincalhão ou seco.',
  'settings.personality.style.title': 'Estilo',
  'settings.personality.style.description': 'Tudo mais sobre como seu pet deve escrever e falar.',
  'settings.personality.ownerAddress.title': 'Me chamar de',
  'settings.personality.ownerAddress.description': 'Como seu pet chama você.',
  'settings.personality.responseLength.title': 'Tamanho das respostas',
  'settings.personality.responseLength.description': 'O quanto seu pet fala de uma vez.',
  'settings.personality.responseLength.concise': 'Curtas',
  'settings.personality.responseLength.balanced': 'Médias',
  'settings.personality.responseLength.detailed': 'Detalhadas',
  'settings.archive.eyebrow': 'Conversa',
  'settings.archive.title': 'Conversas guardadas',
  'settings.archive.description': 'As conversas que ficaram guardadas neste computador.',
  'settings.archive.clear': 'Apagar tudo',
  'settings.archive.delete': 'Excluir',
  'settings.archive.refresh': 'Atualizar',
  'settings.archive.searchPlaceholder': 'Buscar nas mensagens guardadas...',
  'settings.archive.user': 'Você',
  'settings.archive.assistant': 'Assistente',
  'settings.archive.boundary.title': 'Conversas guardadas só neste computador',
  'settings.archive.boundary.description':
    'O que vocês conversam fica em burrowly-conversation-history.json, aqui no computador (até 200 mensagens / 30 dias / 512 KiB). Até 24 mensagens recentes servem de contexto para as próximas. No pet aparece só a conversa de agora; aqui ficam também as anteriores. Nada passa pela nuvem nem por provedores quando você lê ou apaga estas conversas.',
  'settings.archive.empty.title': 'Nenhuma mensagem guardada',
  'settings.archive.empty.description':
    'Quando você conversar com seu companheiro, as mensagens de vocês ficam guardadas aqui.',
  'settings.archive.clearConfirm.title': 'Apagar todas as conversas guardadas?',
  'settings.archive.clearConfirm.description':
    'Todo o histórico guardado neste computador será apagado para sempre. A conversa de agora continua normalmente.',
  'settings.archive.toast.deleted': 'Mensagem excluída.',
  'settings.archive.toast.cleared': 'Conversas apagadas.',
  'assistant.archive.one': '{count} mensagem (máx. 200)',
  'assistant.archive.count': '{count} mensagens (máx. 200)',
  'assistant.archive.loading': 'Carregando as conversas...',
  'assistant.archive.clearing': 'Apagando...',
  'assistant.archive.found': '{count} de {total} mensagens',
  'assistant.archive.deleteFrom': 'Excluir a mensagem de {time}',
  'assistant.archive.deleted':
    'Mensagem excluída. Seu pet ainda pode se lembrar dela até o Burrowly ser iniciado de novo.',
  'assistant.archive.notDeleted': 'Não foi possível excluir esta mensagem.',
  'assistant.archive.bringBack': 'Trazer de volta',
  'assistant.archive.noMatch': 'Nenhuma mensagem encontrada',
  'assistant.archive.showAll': 'Mostrar tudo',
  'assistant.archive.searchOther': 'Mude a busca para ver outras mensagens arquivadas.',

  'assistant.failed': 'Não consegui fazer isso.',
  'assistant.interrupted': 'Ainda lhe devo uma resposta.',
  'assistant.needsInformation': 'Preciso de mais informações para terminar.',
  'assistant.missed': 'Isto não funcionou: {actions}.',
  'assistant.maybeMissed': 'Não sei se isto funcionou: {actions}.',
  'assistant.needsModel':
    'Não consigo pensar sem um modelo. Escolha um na Central de controle, em “Provedores”.',

  'talk.needsModel':
    'Não consigo ouvir você sem um modelo. Escolha um na Central de controle, em “Provedores”.',
  'talk.heardNothing': 'Não ouvi nada. Pode falar de novo?',
  'talk.voiceFails': 'A voz que você escolheu para mim não está funcionando. {advice}',
  'talk.stillAnswering': 'Ainda estou na sua última mensagem. Fale comigo de novo quando eu terminar.',
  'talk.microphoneBusy': 'O microfone está ocupado. Tente de novo daqui a pouco.',
  'talk.voiceStuck': 'Minha voz travou. Você pode ler a resposta no chat ou perguntar de novo.',
  'talk.cutOff': 'A ligação caiu. Vamos tentar de novo?',

  'model.keyRefused':
    'Não consigo responder: o provedor do modelo não aceita sua chave de API. Confira a chave na Central de controle, em “Provedores”.',
  'model.noCredit':
    'Não consigo responder: sua conta no provedor do modelo está sem créditos. Recarregue e tente de novo.',
  'model.unknown':
    'Não consigo responder: o provedor não conhece este modelo. Confira o nome dele na Central de controle, em “Provedores”.',
  'model.busy': 'Meu modelo está ocupado demais agora. Tente de novo daqui a um minuto.',
  'model.slow':
    'Meu modelo demorou demais para responder. Tente de novo ou escolha um mais rápido na Central de controle, em “Provedores”.',
  'model.unreachable':
    'Não consigo falar com meu modelo. Confira sua conexão com a internet. Se o modelo roda no seu computador, abra o programa dele. Depois tente de novo.',
  'model.elsewhere':
    'Algo responde no endereço do meu modelo, mas não é um modelo. Confira o endereço na Central de controle, em “Provedores”.',
  'model.failed':
    'Meu modelo não respondeu como devia. Tente de novo ou escolha outro na Central de controle, em “Provedores”.',
};
