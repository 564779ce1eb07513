/** How the pet assistant speaks, and what it remembers of past conversations. */
import type { Translation } from '../translation';

export const assistant = {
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
    'O que vocês conversam fica em burrowly-conversation-history.json, aqui no computador (até 200 mensagens / 30 dias / 512 KiB). Até 24 mensagens recentes servem de contexto para as próximas. O que aparece no pet é só a conversa de agora, e não faz parte do que fica guardado. Nada passa pela nuvem nem por provedores quando você lê ou apaga estas conversas.',
  'settings.archive.empty.title': 'Nenhuma mensagem guardada',
  'settings.archive.empty.description':
    'Quando você conversar com seu companheiro, as mensagens de vocês ficam guardadas aqui.',
  'settings.archive.clearConfirm.title': 'Apagar todas as conversas guardadas?',
  'settings.archive.clearConfirm.description':
    'Todo o histórico guardado neste computador será apagado para sempre. A conversa de agora continua normalmente.',
  'settings.archive.toast.deleted': 'Mensagem excluída.',
  'settings.archive.toast.cleared': 'Conversas apagadas.',
} as const satisfies Translation;
