/** The Control Center's start screen. */
import type { dashboard as english } from '../en/dashboard';

/**
 * Words the start screen in Brazilian Portuguese: the main companion, the activity figures, the
 * mix of reactions and the state of the system. Counted texts are phrased to fit one as well as
 * many, so "{count} em casa" gives "1 em casa" and "5 em casa" without a second form. The word for
 * reactions is the exception: reactionMix.reactions holds the plural and dashboard.oneReaction the
 * singular, and neither contains the number. The label "Última atividade: " ends in a space on
 * purpose, since trimming it would glue the following value to the colon. The update texts keep a
 * failed check, a running one and one not yet made apart.
 */
export const dashboard: Record<keyof typeof english, string> = {
  'dashboard.loading': 'Buscando notícias dos pets...',
  'dashboard.hero.eyebrow': 'Companheiro principal',
  'dashboard.hero.desc': 'Tudo pronto para a próxima sessão de código.',
  'dashboard.hero.changePet': 'Trocar de pet',
  'dashboard.lastActive.none': 'Nada ainda',
  'dashboard.lastActive.label': 'Última atividade: ',

  'dashboard.update.available': 'Tem uma nova',
  'dashboard.update.error': 'Sem resposta',
  'dashboard.update.checking': 'Verificando',
  'dashboard.update.current': 'Em dia',
  'dashboard.update.notChecked': 'Não verificado',
  'dashboard.update.none': 'Nenhuma ainda',

  'dashboard.stat.messages': 'Mensagens',
  'dashboard.stat.reactions': 'Reações',
  'dashboard.stat.topCompanion': 'Destaque',
  'dashboard.stat.messages.footer': 'Balões enviados por agentes',
  'dashboard.stat.reactions.footer': 'Animações até hoje',
  'dashboard.stat.topCompanion.footer': 'O pet mais ativo ultimamente',
  'dashboard.activity.title': 'Atividade',
  'dashboard.activity.topReactions': 'Reações mais frequentes',
  'dashboard.activity.noReactions': 'Nenhuma reação ainda. Bora programar!',

  'dashboard.reactionMix.title': 'Mistura de reações',
  'dashboard.reactionMix.total': '{count} no total',
  'dashboard.reactionMix.waiting': 'Esperando atividade',
  'dashboard.reactionMix.chartLabel': 'Gráfico da mistura de reações',
  'dashboard.reactionMix.reactions': 'reações',
  'dashboard.reactionMix.empty': 'Nada para misturar ainda.',
  'dashboard.companions.title': 'Companheiros em destaque',
  'dashboard.companions.subtitle': 'Pets mais ativos',
  'dashboard.companions.empty': 'Nenhum pet se mexeu ainda.',

  'dashboard.system.title': 'Saúde do sistema',
  'dashboard.system.pets': 'Pets',
  'dashboard.system.plugins': 'Plugins',
  'dashboard.system.catalog': 'Catálogo',
  'dashboard.system.updates': 'Atualizações',
  'dashboard.system.version': 'Versão',
  'dashboard.system.pets.value': '{count} em casa',
  'dashboard.system.plugins.enabled': '{count} em ação',
  'dashboard.system.catalog.offline': 'Offline',
  'dashboard.system.catalog.pets': 'Pets: {count}',
  'dashboard.system.catalog.ready': 'Pronto',

  'dashboard.oneReaction': 'reação',
};
