/** What tells people what went wrong, and what they can do about it. */
import type { problems as english } from '../en/problems';

/**
 * Maps each problem key of the English table to its Brazilian Portuguese text, mostly what went
 * wrong followed by a next step. The Record type takes its keys from the English object, so a key
 * missing here, or one that English lacks, fails type checking; that import is type-only and loads
 * nothing at run time. Values are typed as plain string, so the compiler doesn't notice a lost or
 * renamed slot such as {file} in 'problem.tooHeavyFile'. That text suits a caller that knows the
 * file name, while 'problem.tooHeavy' says the same without one.
 */
export const problems: Record<keyof typeof english, string> = {
  'problem.offline':
    'O Burrowly não consegue falar com o servidor. Confira sua conexão com a internet e tente de novo.',
  'problem.insecure':
    'O Burrowly não consegue confirmar se este é o servidor verdadeiro. Confira a data e a hora do computador e tente de novo.',
  'problem.missing': 'O arquivo ou a pasta não está mais lá.',
  'problem.forbidden':
    'O Burrowly não pode usar este arquivo ou esta pasta. Confira quem tem permissão para ler e alterar.',
  'problem.notPrivate':
    'Outras pessoas podem entrar na pasta dos seus pets, e o Burrowly não consegue fechá-la. Peça a quem administra este computador uma pasta pessoal em que você decida quem lê seus arquivos.',
  'problem.quota':
    'Sua parte deste disco acabou. Apague alguns dos seus arquivos ou peça mais espaço a quem administra este computador.',
  'problem.homeAway':
    'Sua pasta pessoal está inacessível agora, então nada pode ser salvo. Tente de novo quando ela voltar.',
  'problem.diskFull': 'O disco está cheio. Libere um espacinho e tente de novo.',
  'problem.slowCommand': 'Isso está demorando mais que o normal. Espere um instante antes de tentar de novo.',
  'problem.tooHeavyFile': 'A imagem {file} é pesada demais para ser desenhada.',
  'problem.tooHeavy': 'Esta imagem é pesada demais para ser desenhada.',
  'problem.readOnly': 'Este disco é só para leitura, então não dá para salvar nada nele.',
  'problem.portInUse': 'Outro programa usa esta porta. Escolha outra.',
  'problem.addressNotHere': 'Este computador não tem esse endereço agora. Escolha um dos que ele tem.',
  'problem.portForbidden': 'As portas abaixo de 1024 são do sistema. Escolha uma mais alta.',
  'problem.unknown': 'Não deu certo. Na pasta de logs há mais detalhes.',
  'problem.dismiss': 'Fechar esta mensagem',
  'problem.keyring':
    'Suas chaves ficam no chaveiro do sistema, e agora o Burrowly não consegue chegar até ele. Desbloqueie o chaveiro, ou saia da sessão e entre de novo. Se você não tem um, instale o GNOME Keyring ou o KWallet.',
};
