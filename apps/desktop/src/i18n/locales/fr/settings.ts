/** The Settings screen's own sections: general, pet behavior, reactions. */
import type { settings as english } from '../en/settings';

/**
 * Supplies the French labels, descriptions and saved or failed notices for the settings screen,
 * looked up by dotted key. The English table's type fixes the key set, so adding or renaming a key
 * there breaks type checking here until this table follows. Slots such as {version}, {title} and
 * {state} are plain text to the compiler and must keep their exact spelling; with 2.1.0 put in,
 * the update line reads "Mise à jour disponible : 2.1.0." Some sentences state behavior as fixed
 * text, such as the 1010 ms and 2200 ms waiting speeds or gravity being off by default, so
 * changing those values means editing the wording too.
 */
export const settings: Record<keyof typeof english, string> = {
  'settings.nav.general': 'Général',
  'settings.nav.personality': 'Personnalité',
  'settings.nav.history': 'Archive',
  'settings.nav.reactions': 'Réactions',
  'settings.nav.plugins': 'Droits des plugins',
  'settings.nav.lan': 'LAN',
  'settings.nav.providers': 'Fournisseurs',
  'settings.nav.remote': 'Contrôle à distance',
  'settings.nav.group.app': 'Application',
  'settings.nav.group.assistant': 'Assistant',
  'settings.nav.group.platform': 'Plateforme',
  'settings.nav.group.connectivity': 'Réseau',

  'settings.general.eyebrow': 'Environnement',
  'settings.general.title': 'Paramètres généraux',
  'settings.general.resetPosition': 'Replacer la mascotte',
  'settings.general.systemStatus': 'État du système',
  'settings.general.updateAvailable': 'Mise à jour disponible',
  'settings.general.checking': 'Vérification…',
  'settings.general.checkForUpdates': 'Rechercher des mises à jour',
  'settings.general.showOnLaunch.title': 'Afficher la mascotte au lancement',
  'settings.general.showOnLaunch.description':
    'Sinon, Burrowly attend dans la zone de notification que vous l’appeliez.',
  'settings.general.launchAtLogin.title': 'Lancer à l’ouverture de session',
  'settings.general.launchAtLogin.supported': 'Burrowly démarre avec votre ordinateur.',
  'settings.general.launchAtLogin.unsupported': 'Non disponible sur ce système.',
  'settings.general.petScale.title': 'Taille de la mascotte',
  'settings.general.petScale.description': 'La taille de la mascotte par défaut sur votre bureau.',
  'settings.general.hudScale.title': 'Taille du HUD des plugins',
  'settings.general.hudScale.description': 'La taille du panneau des plugins sous la mascotte.',
  'settings.general.idleCursorGaze.title': 'Suivre le pointeur du regard',
  'settings.general.idleCursorGaze.description': 'Au repos, les mascottes V2 regardent vers votre pointeur.',

  'settings.appearance.title': 'Apparence',
  'settings.appearance.description': 'Le mode clair ou sombre du Centre de contrôle.',
  'settings.appearance.system': 'Comme le système',
  'settings.appearance.light': 'Clair',
  'settings.appearance.dark': 'Sombre',

  'settings.toast.startupSaved': 'Préférence de démarrage enregistrée.',
  'settings.toast.loginStartupSaved': 'Préférence d’ouverture de session enregistrée.',
  'settings.toast.petScaleSaved': 'Taille de la mascotte enregistrée.',
  'settings.toast.hudScaleSaved': 'Taille du HUD enregistrée.',
  'settings.toast.idleCursorGazeSaved': 'Suivi du pointeur enregistré.',

  'settings.language.title': 'Langue',
  'settings.language.description': 'La langue des menus et des fenêtres de Burrowly.',
  'settings.language.system': 'Comme le système',

  'settings.update.notLoaded': 'État des mises à jour pas encore connu.',
  'settings.update.checking': 'Recherche de mises à jour…',
  'settings.update.available': 'Mise à jour disponible : {version}.',
  'settings.update.current': 'À jour.',
  'settings.update.failed': 'Échec de la recherche de mises à jour.',
  'settings.update.version': 'Version : {version}.',

  'settings.nav.assistant': 'Discussion et voix',
  'settings.assistant.eyebrow': 'Assistant du compagnon',
  'settings.assistant.title': 'Discussion et voix',
  'settings.assistant.intro':
    'Réglez les boutons pour écrire et pour parler à votre mascotte, et leurs raccourcis globaux.',
  'settings.assistant.chatButton.title': 'Bouton pour écrire',
  'settings.assistant.chatButton.description': 'Afficher sur la mascotte un bouton qui ouvre la discussion.',
  'settings.assistant.talkButton.title': 'Bouton pour parler',
  'settings.assistant.talkButton.description':
    'Afficher sur la mascotte un bouton qui lance une conversation vocale.',
  'settings.assistant.buttons.position.title': 'Position des boutons',
  'settings.assistant.buttons.position.description': 'Le coin supérieur de la mascotte où ils se trouvent.',
  'settings.assistant.buttons.position.right': 'À droite',
  'settings.assistant.buttons.position.left': 'À gauche',
  'settings.assistant.buttons.size.title': 'Taille des boutons',
  'settings.assistant.buttons.size.description': 'La taille des boutons sur la mascotte.',
  'settings.assistant.buttons.size.small': 'Petite',
  'settings.assistant.buttons.size.medium': 'Moyenne',
  'settings.assistant.buttons.size.large': 'Grande',
  'settings.assistant.talkShortcut.title': 'Raccourci pour parler',
  'settings.assistant.talkShortcut.description':
    'Raccourci global qui lance une conversation vocale avec votre mascotte.',
  'settings.assistant.talkShortcut.rests':
    'Ces touches lui sont réservées dès que votre mascotte a des modèles pour vous entendre et vous répondre.',
  'settings.assistant.talkShortcut.failed': 'Impossible d’activer le raccourci pour parler.',
  'settings.assistant.chatShortcut.title': 'Raccourci pour écrire',
  'settings.assistant.chatShortcut.description':
    'Raccourci global qui ouvre la discussion avec votre mascotte.',
  'settings.assistant.chatShortcut.clearHint': 'Effacez le raccourci pour le désactiver.',
  'settings.assistant.chatShortcut.failed': 'Impossible d’activer le raccourci pour écrire.',
  'settings.assistant.shortcut.reset': 'Rétablir la valeur par défaut',
  'settings.assistant.shortcut.saveFailed': 'Impossible d’enregistrer le raccourci.',

  'settings.toast.assistantButtonsSaved': 'Boutons de l’assistant enregistrés.',
  'settings.toast.talkShortcutSaved': 'Raccourci pour parler enregistré.',
  'settings.toast.chatShortcutSaved': 'Raccourci pour écrire enregistré.',
  'settings.toast.appearanceSaved': 'Apparence enregistrée.',
  'settings.toast.positionReset': 'Mascotte par défaut replacée.',
  'settings.toast.confinementSaved': 'Limite à la fenêtre enregistrée.',
  'settings.toast.crossDisplaySaved': 'Passage d’un écran à l’autre enregistré.',
  'settings.toast.gravitySaved': 'Gravité enregistrée.',
  'settings.toast.physicsSaved': 'Physique des mascottes enregistrée.',
  'settings.toast.petPoolSaved': 'Mascottes de session enregistrées.',
  'settings.toast.personalitySaved': 'Personnalité enregistrée. Elle guidera la prochaine réponse.',
  'settings.toast.petToggleShortcutSaved': 'Raccourci de la mascotte enregistré.',
  'settings.toast.pinnedPetAdded': 'Mascotte épinglée.',
  'settings.toast.pinnedPetRemoved': 'Mascotte détachée.',
  'settings.toast.pinnedPetsLimit': 'Plus de place pour épingler. Détachez d’abord une mascotte.',

  'settings.petConfinement.label': 'Garder la mascotte dans sa fenêtre',
  'settings.petConfinement.description':
    'Une mascotte reste dans la fenêtre de son terminal tant que celle-ci est visible.',
  'settings.petCrossDisplay.label': 'Laisser les mascottes changer d’écran',
  'settings.petCrossDisplay.description':
    'Elles se promènent sur tous les écrans connectés. Sinon, chacune reste sur le sien.',
  'settings.petCrossDisplay.helperNoMover': 'Nécessite un plugin de déplacement activé, comme Driftwing.',
  'settings.petGravity.label': 'Soumettre les mascottes à la gravité',
  'settings.petGravity.description': 'Les mascottes tombent jusqu’au sol. Désactivée par défaut.',
  'settings.petBounciness.label': 'Rebond des mascottes',
  'settings.petBounciness.description':
    'Ce qui se passe quand une mascotte retombe, lancée ou non. À gauche, elle s’écrase ; à droite, c’est une balle en caoutchouc.',
  'settings.petFloorFriction.label': 'Adhérence au sol',
  'settings.petFloorFriction.description':
    'La glissade d’une mascotte lancée, quand la gravité est activée. À gauche, elle file loin ; à droite, elle s’arrête vite.',
  'settings.shortcut.record': 'Cliquer pour enregistrer',
  'settings.shortcut.recording': 'Tapez le raccourci…',
  'settings.shortcut.leave': 'Échap laisse les touches telles quelles.',
  'settings.shortcut.clear': 'Effacer',
  'settings.shortcut.ours': 'Ces touches servent déjà à « {title} ».',
  'settings.shortcut.needed':
    'Les autres programmes ont besoin de ces touches. Prenez plutôt Ctrl + Alt et une lettre.',
  'settings.shortcut.wayland':
    'Sous Wayland, la plupart des programmes gardent ces touches pour eux tant que vous les utilisez.',

  'settings.general.petToggleShortcut.title': 'Raccourci pour masquer ou afficher',
  'settings.general.petToggleShortcut.description':
    'Raccourci global qui masque ou affiche la mascotte de votre bureau.',
  'settings.general.petToggleShortcut.failed': 'Impossible d’activer le raccourci de la mascotte.',
  'settings.petBehavior.title': 'Comportement des mascottes',
  'settings.petPool.label': 'Une mascotte différente par session',
  'settings.petPool.description':
    'Quand plusieurs agents travaillent en même temps, chacun a sa propre mascotte.',
  'settings.petPool.pinned': 'Épinglée : les agents en ont d’autres',

  'settings.pinnedPets.label': 'Mascottes épinglées',
  'settings.pinnedPets.description':
    'Épinglez des mascottes installées pour les garder sur le bureau. Elles y restent jusqu’à ce que vous les détachiez.',
  'settings.pinnedPets.empty': 'Installez une autre mascotte pour l’épingler ici.',
  'settings.pinnedPets.limitReached':
    'Plus de place pour épingler. Détachez une mascotte avant d’en épingler une autre.',

  'settings.busy.saving': 'Enregistrement',
  'settings.busy.resetting': 'Réinitialisation',
  'settings.busy.opening': 'Ouverture',
  'settings.busy.checking': 'Vérification',

  'settings.reactions.eyebrow': 'Comportement',
  'settings.reactions.title': 'Réactions et animations',
  'settings.reactions.resetDefaults': 'Rétablir les valeurs par défaut',
  'settings.reactions.undoReset': 'Rétablir mes animations',
  'settings.reactions.description':
    'Choisissez l’animation jouée pour chaque réaction d’un agent. Les aperçus montrent la mascotte par défaut.',
  'settings.reactions.previewAria': 'Animation : {state}',

  'settings.waitingAnimationDuration.title': 'Vitesse de l’animation d’attente',
  'settings.waitingAnimationDuration.description':
    'Le rythme auquel elle se répète, pour les mascottes intégrées et installées.',
  'settings.waitingAnimationDuration.normal': 'Normale (1010 ms)',
  'settings.waitingAnimationDuration.relaxed': 'Détendue (2200 ms)',
  'settings.toast.reactionsReset': 'Animations des réactions réinitialisées.',
  'settings.toast.reactionSaved': 'Animation de la réaction enregistrée.',
  'settings.toast.waitingAnimationSaved': 'Vitesse de l’animation d’attente enregistrée.',

  'settings.animation.idle.label': 'Repos',
  'settings.animation.idle.description': 'Neutre, sans mouvement particulier.',
  'settings.animation.review.label': 'Examen',
  'settings.animation.review.description': 'Réflexion, lecture, relecture.',
  'settings.animation.running.label': 'Course',
  'settings.animation.running.description': 'Travail en cours, édition, exécution.',
  'settings.animation.waiting.label': 'Attente',
  'settings.animation.waiting.description': 'Attente, blocage, tests, autorisation à donner.',
  'settings.animation.waving.label': 'Coucou',
  'settings.animation.waving.description': 'Appel, salut, notification.',
  'settings.animation.jumping.label': 'Saut',
  'settings.animation.jumping.description': 'Réussite, fête.',
  'settings.animation.failed.label': 'Échec',
  'settings.animation.failed.description': 'Erreur ou échec.',

  'settings.showOnLaunch':
    'Sinon, Burrowly attend dans la zone de notification, et votre mascotte vient quand vous l’appelez.',
  'settings.online':
    'À chaque démarrage, Burrowly demande à GitHub s’il existe une nouvelle version. Les nouvelles mascottes et les nouveaux plugins viendront de son catalogue, dès qu’il sera en ligne.',
  'settings.notKept':
    'Burrowly n’arrive pas à lire ses paramètres et repart de zéro. Ce que vous changez maintenant sera oublié à la fermeture. Vérifiez qui a le droit de lire le fichier burrowly-state.json, puis relancez Burrowly.',
};
