/** What the host shows by itself: tray, pet windows, desktop notifications. */
import type { host as english } from '../en/host';

/**
 * Contains the French text for the tray, pet windows and their menus, permission notices, letters
 * and startup failures. Placeholders in braces, such as {petId}, {outfit} and {folder}, must keep
 * their exact names, since the type checks keys but not the contents of strings. By contrast,
 * <installed-pet-id> is literal text showing users what to type, and the command before it stays
 * untranslated. The screen permission notice uses macOS's own French names so users can find the
 * setting. letter.waits quotes the "Accueil" tab and must follow its label. The start.* messages
 * separate another desktop, another computer and a silent instance because each needs a different
 * remedy.
 */
export const host: Record<keyof typeof english, string> = {
  'tray.updateAvailable': 'Mise à jour disponible : {version}...',
  'tray.defaultPet': 'Mascotte par défaut : {name}',
  'tray.showDefaultPet': 'Afficher la mascotte par défaut',
  'tray.hideDefaultPet': 'Masquer la mascotte par défaut',
  'tray.pauseAllPets': 'Mettre toutes les mascottes en pause',
  'tray.resumeAllPets': 'Réactiver toutes les mascottes',
  'tray.managePets': 'Gérer les mascottes...',
  'tray.controlCenter': 'Centre de contrôle...',
  'tray.website': 'Site web...',
  'tray.integrations': 'Intégrations...',
  'tray.plugins': 'Plugins...',
  'tray.settings': 'Paramètres...',
  'tray.talk': 'Parler à votre mascotte',
  'tray.endTalk': 'Terminer la conversation',
  'tray.cancelVoiceListening': 'Arrêter l’écoute du micro',
  'tray.cancelVoiceTranscription': 'Annuler la transcription',
  'tray.openLogsFolder': 'Ouvrir le dossier des journaux...',
  'tray.quit': 'Quitter Burrowly',
  'tray.hiddenForNow': 'Elle revient s’il y a du nouveau',
  'tray.cleanScreen': 'D’ici là, votre écran reste dégagé',

  'common.latest': 'dernière version',
  'common.builtInPet': 'Mascotte intégrée',
  'common.cancel': 'Annuler',

  'pet.paused': 'En pause',
  'pet.status.thinking': 'Réflexion',
  'pet.status.working': 'Au travail',
  'pet.status.editing': 'Édition',
  'pet.status.testing': 'Tests',
  'pet.status.waiting': 'En attente',
  'pet.status.done': 'Terminé',
  'pet.status.oops': 'Oups',
  'pet.status.hi': 'Coucou',
  'pet.menu.hidePet': 'Masquer la mascotte',
  'pet.menu.closePet': 'Ranger la mascotte',
  'pet.menu.size': 'Taille',
  'pet.menu.sizeOfAll': 'Toutes les mascottes',
  'pet.menu.flipHorizontally': 'Retourner horizontalement',
  'pet.menu.outfit': 'Tenue',
  'pet.menu.outfitAuto': 'Automatique · {outfit}',
  'pet.menu.outfitDefault': 'Par défaut',
  'pet.menu.editWardrobe': 'Modifier la garde-robe…',
  'pet.menu.openControlCenter': 'Ouvrir le Centre de contrôle',
  'pet.menu.talk': 'Parler à votre mascotte',
  'pet.menu.focusSessionWindow': 'Aller à la fenêtre de la session',
  'pet.menu.focusSessionWindowNoA11y':
    'Aller à la fenêtre de la session (autorisation Accessibilité requise)',
  'pet.menu.chat': 'Écrire à votre mascotte',
  'pet.fallback.unavailableTitle': 'Mascotte « {petId} » indisponible',
  'pet.fallback.unavailableBody':
    '{petId} n’est pas installée : la mascotte par défaut prend le relais. Seule une mascotte installée peut rester dans sa fenêtre. Lancez : burrowly mcp --pet <installed-pet-id>',
  'pet.pictureLeftOut': 'Cette image ne peut pas être affichée.',
  'pet.hidden': 'Elle revient s’il y a du nouveau. Pour un écran dégagé, mettez aussi tout en pause.',
  'pet.gotIt': 'Compris',
  'pet.due': 'Prévu : {time}',
  'pet.pointerOnly':
    'Pour ça, il me faut un clavier et plus de place, et sur ce bureau je n’ai ni l’un ni l’autre.',

  'confinement.screenPermission.title': 'Autorisation Enregistrement de l’écran requise',
  'confinement.screenPermission.body':
    'Pour garder votre mascotte dans sa fenêtre, Burrowly a besoin de l’autorisation Enregistrement de l’écran. Cliquez pour ouvrir les Réglages Système.',

  'letter.sealed': 'Cliquez pour lire',
  'letter.new': 'Nouvelle lettre',
  'letter.waits': 'Elle vous attend dans le Centre de contrôle, sous « Accueil ».',
  'letter.all': 'Lettres',
  'letter.read': 'Lire',
  'letter.putAway': 'Retirer',

  'start.failed': 'Burrowly n’arrive pas à démarrer.',
  'start.folder': 'Ses fichiers se trouvent dans {folder}',
  'start.close': 'Fermer',
  'start.silent':
    'Burrowly est déjà ouvert, mais ne répond pas. Réessayez dans une minute. Sinon, fermez votre session et rouvrez-la.',
  'start.onOtherDesktop':
    'Burrowly est déjà ouvert sur votre autre bureau, sur cet ordinateur. Quittez-le là-bas pour avoir vos mascottes ici.',
  'start.onOtherComputer':
    'Burrowly est déjà ouvert sur l’ordinateur {host}, qui partage votre dossier personnel. Quittez-le là-bas pour avoir vos mascottes ici. S’il s’est arrêté brutalement, rallumez-le d’abord.',
  'start.elsewhere':
    'Burrowly est encore en train de s’ouvrir sur un autre ordinateur qui partage votre dossier personnel. Attendez une minute, puis ouvrez-le de nouveau ici.',
};
