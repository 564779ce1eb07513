/** What the host shows by itself: tray, pet windows, desktop notifications. */
import type { Translation } from '../translation';

export const host = {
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
  'pet.fallback.unavailableTitle': 'Mascotte « {petId} » indisponible',
  'pet.fallback.unavailableBody':
    '{petId} n’est pas installée : la mascotte par défaut prend le relais. Seule une mascotte installée peut rester dans sa fenêtre. Lancez : burrowly mcp --pet <installed-pet-id>',

  'confinement.screenPermission.title': 'Autorisation Enregistrement de l’écran requise',
  'confinement.screenPermission.body':
    'Pour garder votre mascotte dans sa fenêtre, Burrowly a besoin de l’autorisation Enregistrement de l’écran. Cliquez pour ouvrir les Réglages Système.',
} as const satisfies Translation;
