/** How the pet assistant speaks, and what it remembers of past conversations. */
import type { Translation } from '../translation';

export const assistant = {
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
