/** What tells people what went wrong, and what they can do about it. */
import type { problems as english } from '../en/problems';

/**
 * Spanish wording for each key of the English table. The `Record` over `keyof typeof english`
 * makes the compiler reject a key that is missing or misspelled here, so a key added or renamed in
 * English has to change here too. The import is type-only and adds nothing at run time. Values are
 * checked only as `string`, so a lost or translated placeholder still compiles: `{file}` in
 * `problem.tooHeavyFile` must keep its exact spelling, while `problem.tooHeavy` reads complete
 * without a file name. In `problem.portForbidden` the limit is exclusive: 1023 falls under the
 * message, 1024 does not.
 */
export const problems: Record<keyof typeof english, string> = {
  'problem.offline':
    'Burrowly no logra comunicarse con el servidor. Revisa tu conexión a internet e inténtalo de nuevo.',
  'problem.insecure':
    'Burrowly no puede comprobar que este sea el servidor verdadero. Revisa la fecha y la hora de tu dispositivo e inténtalo de nuevo.',
  'problem.missing': 'El archivo o la carpeta ya no está ahí.',
  'problem.forbidden':
    'Burrowly no puede usar este archivo o esta carpeta. Revisa quién tiene permiso para leer y modificar.',
  'problem.notPrivate':
    'Otras personas pueden entrar en la carpeta de tus mascotas, y Burrowly no puede cerrarla. Pide a quien administra este dispositivo una carpeta personal en la que puedas decidir quién lee tus archivos.',
  'problem.quota':
    'Ya usaste todo tu espacio en este disco. Borra algunos de tus archivos o pide más espacio a quien administra este dispositivo.',
  'problem.homeAway':
    'Ahora no se puede acceder a tu carpeta personal, así que no se guarda nada. Inténtalo de nuevo cuando vuelva.',
  'problem.diskFull': 'El disco está lleno. Libera un poco de espacio e inténtalo de nuevo.',
  'problem.slowCommand': 'Esto tarda más de lo normal. Espera un momento antes de intentarlo de nuevo.',
  'problem.tooHeavyFile': 'La imagen {file} es demasiado pesada para dibujarla.',
  'problem.tooHeavy': 'Esta imagen es demasiado pesada para dibujarla.',
  'problem.readOnly': 'Este disco es de solo lectura, así que no se puede guardar nada ahí.',
  'problem.portInUse': 'Otro programa usa este puerto. Elige otro.',
  'problem.addressNotHere': 'Este dispositivo no tiene esa dirección ahora. Elige una de las suyas.',
  'problem.portForbidden': 'Los puertos menores que 1024 son del sistema. Elige uno más alto.',
  'problem.unknown': 'Eso no funcionó. En la carpeta de registros hay más detalles.',
  'problem.dismiss': 'Cerrar este mensaje',
  'problem.keyring':
    'Tus claves están en el llavero del sistema, y ahora Burrowly no puede abrirlo. Desbloquéalo, o cierra la sesión y vuelve a entrar. Si no tienes uno, instala GNOME Keyring o KWallet.',
};
