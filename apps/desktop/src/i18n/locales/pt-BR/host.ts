/** What the host shows by itself: tray, pet windows, desktop notifications. */
import type { host as english } from '../en/host';

/**
 * Holds the Brazilian Portuguese texts for the tray, the pet's own menu and bubbles, letters, and
 * the messages shown when the app cannot start. It is the first part index.ts spreads, so an equal
 * key in any later part would win over the one here. Names in braces mark values to be filled in,
 * and petId occurs in both the title and the body of the unavailable notice. The angle brackets in
 * that body are different: "<installed-pet-id>" is for the reader to replace when typing the
 * command, so the command must stay untranslated.
 */
export const host: Record<keyof typeof english, string> = {
  'tray.updateAvailable': 'Atualizar para a versão {version}...',
  'tray.defaultPet': 'Pet padrão: {name}',
  'tray.showDefaultPet': 'Mostrar o pet padrão',
  'tray.hideDefaultPet': 'Esconder o pet padrão',
  'tray.pauseAllPets': 'Pausar todos os pets',
  'tray.resumeAllPets': 'Tirar todos os pets da pausa',
  'tray.managePets': 'Gerenciar pets...',
  'tray.controlCenter': 'Central de controle...',
  'tray.website': 'Site...',
  'tray.integrations': 'Integrações...',
  'tray.plugins': 'Plugins...',
  'tray.settings': 'Ajustes...',
  'tray.talk': 'Falar com o pet',
  'tray.endTalk': 'Encerrar a conversa',
  'tray.cancelVoiceListening': 'Parar de ouvir',
  'tray.cancelVoiceTranscription': 'Cancelar a transcrição',
  'tray.openLogsFolder': 'Abrir a pasta de logs...',
  'tray.quit': 'Sair do Burrowly',
  'tray.hiddenForNow': 'Ele volta quando houver novidades',
  'tray.cleanScreen': 'Até lá, sua tela fica limpa',

  'common.latest': 'mais recente',
  'common.builtInPet': 'Pet da casa',
  'common.cancel': 'Cancelar',

  'pet.paused': 'Em pausa',
  'pet.status.thinking': 'Pensando',
  'pet.status.working': 'Trabalhando',
  'pet.status.editing': 'Editando',
  'pet.status.testing': 'Testando',
  'pet.status.waiting': 'Esperando',
  'pet.status.done': 'Pronto',
  'pet.status.oops': 'Ops',
  'pet.status.hi': 'Oi',
  'pet.menu.hidePet': 'Esconder o pet',
  'pet.menu.closePet': 'Fechar o pet',
  'pet.menu.size': 'Tamanho',
  'pet.menu.sizeOfAll': 'Todos os pets',
  'pet.menu.flipHorizontally': 'Virar para o outro lado',
  'pet.menu.outfit': 'Look',
  'pet.menu.outfitAuto': 'Automático · {outfit}',
  'pet.menu.outfitDefault': 'Padrão',
  'pet.menu.editWardrobe': 'Arrumar o guarda-roupa…',
  'pet.menu.openControlCenter': 'Abrir a Central de controle',
  'pet.menu.talk': 'Falar com o pet',
  'pet.menu.focusSessionWindow': 'Ir para a janela da sessão',
  'pet.menu.focusSessionWindowNoA11y': 'Ir para a janela da sessão (precisa da permissão de Acessibilidade)',
  'pet.menu.chat': 'Escrever para o pet',
  'pet.fallback.unavailableTitle': 'O pet “{petId}” não está aqui',
  'pet.fallback.unavailableBody':
    '{petId} não está instalado, então o pet padrão entrou no lugar. Só um pet instalado sabe ficar dentro da janela. Execute: burrowly mcp --pet <installed-pet-id>',
  'pet.pictureLeftOut': 'Não dá para mostrar esta imagem.',
  'pet.hidden': 'Ele volta se houver novidades. Para a tela ficar limpa, pause todos os pets.',
  'pet.gotIt': 'Entendi',
  'pet.due': 'Previsto: {time}',
  'pet.pointerOnly':
    'Para isso preciso de um teclado e de mais espaço, e nesta área de trabalho não tenho nenhum dos dois.',
  'confinement.screenPermission.title': 'Precisa da permissão de Gravação de Tela',
  'confinement.screenPermission.body':
    'Para manter o pet na janela dele, o Burrowly precisa da Gravação de Tela. Clique para abrir os Ajustes do Sistema.',

  'letter.sealed': 'Clique para ler',
  'letter.new': 'Carta nova',
  'letter.waits': 'Ela espera na Central de controle, em “Início”.',
  'letter.all': 'Cartas',
  'letter.read': 'Ler',
  'letter.putAway': 'Dispensar',

  'start.failed': 'O Burrowly não consegue abrir.',
  'start.folder': 'Ele guarda os arquivos em {folder}',
  'start.close': 'Fechar',
  'start.silent':
    'O Burrowly já está aberto, mas não responde. Tente de novo em um minuto. Se não adiantar, saia da sessão e entre de novo.',
  'start.onOtherDesktop':
    'O Burrowly já está aberto na sua outra área de trabalho neste computador. Feche-o lá para ter seus pets aqui.',
  'start.onOtherComputer':
    'O Burrowly já está aberto no computador {host}, que compartilha sua pasta pessoal. Feche-o lá para ter seus pets aqui. Se ele desligou de repente, ligue-o de novo primeiro.',
  'start.elsewhere':
    'O Burrowly ainda está abrindo em outro computador que compartilha sua pasta pessoal. Espere um minuto e abra-o aqui de novo.',
};
