/** What tells people what went wrong, and what they can do about it. */
import type { problems as english } from '../en/problems';

/**
 * Holds the French wording for error messages as a flat table from message key to finished
 * sentence. Its keys come from the English table's type, so a key left out or misspelled here
 * fails type checking, and the type-only import adds no runtime dependency on the English text.
 * That check covers keys alone: the {file} slot in the too-heavy image message has to be kept by
 * hand, while its sibling without a slot names no file. Apostrophes are typographic, which lets
 * the sentences sit in single quotes; a straight one would end the string early unless escaped.
 */
export const problems: Record<keyof typeof english, string> = {
  'problem.offline':
    'Burrowly n’arrive pas à joindre le serveur. Vérifiez votre connexion à Internet, puis réessayez.',
  'problem.insecure':
    'Burrowly ne peut pas vérifier que c’est le vrai serveur. Vérifiez la date et l’heure de votre ordinateur, puis réessayez.',
  'problem.missing': 'Le fichier ou le dossier n’est plus là.',
  'problem.forbidden':
    'Burrowly n’a pas accès à ce fichier ou à ce dossier. Vérifiez qui a le droit de le lire et de le modifier.',
  'problem.notPrivate':
    'D’autres personnes ont accès au dossier de vos mascottes, et Burrowly ne peut pas le fermer. Demandez à l’administrateur de cet ordinateur un dossier personnel où vous décidez qui lit vos fichiers.',
  'problem.quota':
    'Votre part de ce disque est pleine. Supprimez quelques-uns de vos fichiers, ou demandez plus de place à l’administrateur de cet ordinateur.',
  'problem.homeAway':
    'Votre dossier personnel est inaccessible pour l’instant : rien n’est enregistré. Réessayez quand il sera de retour.',
  'problem.diskFull': 'Le disque est plein. Faites un peu de place, puis réessayez.',
  'problem.slowCommand': 'Cela prend plus de temps que d’habitude. Attendez un instant avant de réessayer.',
  'problem.tooHeavyFile': 'L’image {file} est trop lourde à dessiner.',
  'problem.tooHeavy': 'Cette image est trop lourde à dessiner.',
  'problem.readOnly': 'Ce disque est en lecture seule : rien ne peut y être enregistré.',
  'problem.portInUse': 'Un autre programme utilise ce port. Choisissez-en un autre.',
  'problem.addressNotHere':
    'Cet ordinateur n’a pas cette adresse en ce moment. Choisissez l’une des siennes.',
  'problem.portForbidden':
    'Les ports en dessous de 1024 sont réservés au système. Choisissez-en un plus élevé.',
  'problem.unknown': 'Ça n’a pas marché. Le dossier des journaux en dit plus.',
  'problem.dismiss': 'Fermer ce message',
  'problem.keyring':
    'Vos clés sont dans le trousseau du bureau, que Burrowly n’arrive pas à ouvrir. Déverrouillez-le, ou fermez puis rouvrez votre session. Si vous n’en avez pas, installez GNOME Keyring ou KWallet.',
};
