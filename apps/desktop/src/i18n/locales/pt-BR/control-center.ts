/** What frames every screen of the Control Center: shared words, tabs, headers. */
import type { controlCenter as english } from '../en/control-center';

/**
 * Gives the Control Center's frame its Brazilian Portuguese words, keyed by the English part so
 * that neither side can gain or lose a key alone. Each nav label has a route title with the same
 * wording, so a screen renamed in one place needs the other changed too. The name "Início" is also
 * quoted by letter.waits in host.ts, which sends the reader to that tab, and "Central de controle"
 * recurs in the tray and pet menus there.
 */
export const controlCenter: Record<keyof typeof english, string> = {
  'common.retry': 'Tentar de novo',
  'common.close': 'Fechar',
  'common.save': 'Salvar',
  'common.to': 'até',

  'nav.dashboard': 'Início',
  'nav.conversation': 'Conversa',
  'nav.pets': 'Pets',
  'nav.assistant': 'Assistente',
  'nav.settings': 'Ajustes',
  'nav.plugins': 'Plugins',
  'nav.integrations': 'Integrações',
  'nav.teams': 'Teams',

  'route.dashboard.title': 'Início',
  'route.dashboard.description': 'Seus companheiros, o que andam fazendo e como vai o sistema.',
  'route.conversation.title': 'Conversa',
  'route.conversation.description': 'Converse com seu pet e continue de onde pararam.',
  'route.pets.title': 'Pets',
  'route.pets.description': 'Instale, importe, espie e escolha quem faz companhia na sua área de trabalho.',
  'route.assistant.title': 'Assistente',
  'route.assistant.description':
    'Dê personalidade ao seu companheiro, cuide dos provedores e reveja conversas antigas.',
  'route.settings.title': 'Ajustes',
  'route.settings.description': 'Escolha como o Burrowly inicia, o tamanho dos pets e as animações.',
  'route.plugins.title': 'Plugins',
  'route.plugins.description': 'Ensine truques novos aos seus pets.',
  'route.integrations.title': 'Integrações',
  'route.integrations.description': 'Conecte seus companheiros ao Claude Code, VS Code, Cursor e outros.',
  'route.teams.title': 'Teams',
  'route.teams.description':
    'Cuide da sua participação na organização, dos mascotes da equipe e dos plugins dela.',
  'teams.empty.marketing.kicker': 'Organizações e equipes',
  'teams.empty.marketing.title': 'Sua equipe. Seus pets. Seu servidor.',
  'teams.empty.marketing.description':
    'Tenha um servidor Burrowly só da sua empresa. Dê pets próprios à equipe, distribua plugins internos e deixe que os pets levem o que importa: revisões de código, dailies, aniversários, férias aprovadas e avisos.',
  'teams.empty.marketing.privateFleet': 'Pets só da equipe',
  'teams.empty.marketing.internalPlugins': 'Plugins internos',
  'teams.empty.marketing.isolatedWorkspaces': 'Espaços separados',
  'teams.empty.marketing.explore': 'Conhecer as organizações',

  'app.controlCenter': 'Central de controle',
  'app.logo.alt': 'Burrowly',

  'placeholder.comingSoon': 'Esta página chega em breve.',

  'controlCenter.stopped': 'A Central de controle parou.',
  'controlCenter.stopped.text': 'Carregue-a de novo para continuar. O que você não tinha salvo lá se perdeu.',
  'controlCenter.stopped.loadAgain': 'Carregar de novo',
};
