/** Microphone and speaker. */
import type { voiceDevices as english } from '../en/voice-devices';

/**
 * Supplies the Brazilian Portuguese texts for choosing a microphone and speaker, and for voice
 * input or playback that fails. Keys must match the English table exactly or type checking fails,
 * but slots such as {details} in 'voice.nothingHeard' are not checked. The output texts keep apart
 * cases that are easy to merge by mistake: the system doesn't allow a choice, it is unknown
 * whether it does, the outputs can't be listed, or the chosen speaker is disconnected. Each of
 * these tells the user that sound goes to the default output. Two texts quote the label “Atualizar
 * dispositivos” from 'settings.voiceDevices.refresh', so renaming that button means changing them
 * too.
 */
export const voiceDevices: Record<keyof typeof english, string> = {
  'settings.voiceDevices.sectionTitle': 'Áudio',
  'settings.voiceDevices.eyebrow': 'Entrada e saída de som',
  'settings.voiceDevices.title': 'Microfone e alto-falante',
  'settings.voiceDevices.subtitle': 'Por onde seu pet ouve você, e por onde você ouve seu pet.',
  'settings.voiceDevices.refresh': 'Atualizar dispositivos',
  'settings.voiceDevices.refreshing': 'Atualizando...',
  'settings.voiceDevices.inputTitle': 'Entrada: microfone',
  'settings.voiceDevices.inputSubtitle': 'Ouve sua voz e transforma em texto',
  'settings.voiceDevices.inputLabel': 'Escolher o microfone',
  'settings.voiceDevices.outputTitle': 'Saída: alto-falante',
  'settings.voiceDevices.outputSubtitle': 'Toca a voz e os sons do seu companheiro',
  'settings.voiceDevices.outputLabel': 'Escolher o alto-falante',
  'settings.voiceDevices.microphone': 'Microfone',
  'settings.voiceDevices.speaker': 'Alto-falante',
  'settings.voiceDevices.systemDefaultOption': 'Padrão do sistema',
  'settings.voiceDevices.disconnectedOption': 'Desconectado',
  'settings.voiceDevices.inputLoading': 'Procurando microfones...',
  'settings.voiceDevices.outputLoading': 'Procurando saídas de áudio...',
  'settings.voiceDevices.inputUnavailableTitle': 'Microfone indisponível',
  'settings.voiceDevices.inputUnavailableBody':
    'Não deu para carregar os microfones. Clique em Atualizar dispositivos para procurar de novo.',
  'settings.voiceDevices.inputDisconnectedNotice':
    'O microfone que você escolheu está desconectado. Por enquanto, o Burrowly usa o padrão do sistema.',
  'settings.voiceDevices.outputDisconnectedNotice':
    'O alto-falante que você escolheu está desconectado. Por enquanto, o Burrowly usa o padrão do sistema.',
  'settings.voiceDevices.outputUnsupportedTitle': 'Aqui não dá para escolher o alto-falante',
  'settings.voiceDevices.outputUnsupportedBody':
    'Este sistema não permite escolher a saída de áudio. O som do seu companheiro sai pela saída padrão.',
  'settings.voiceDevices.outputUnavailableTitle': 'Alto-falante indisponível',
  'settings.voiceDevices.outputUnavailableBody':
    'Não deu para carregar as saídas de áudio. Clique em Atualizar dispositivos para procurar de novo.',
  'settings.voiceDevices.outputCapabilityUnavailableTitle': 'Escolha do alto-falante indisponível',
  'settings.voiceDevices.outputCapabilityUnavailableBody':
    'Não deu para saber se este sistema permite escolher a saída de áudio. O som do seu companheiro sai pela saída padrão.',
  'settings.voiceDevices.outputEnumerationUnavailable':
    'Não deu para listar as saídas de áudio. O som do seu companheiro sai pela saída padrão.',
  'settings.voiceDevices.inputPermissionNotice':
    'O sistema operacional só mostra o nome dos dispositivos se você permitir o uso do microfone.',
  'settings.voiceDevices.inputEmpty': 'Nenhum microfone encontrado.',
  'settings.voiceDevices.outputEmpty': 'Nenhum alto-falante encontrado.',
  'settings.voiceDevices.inputNote':
    'A mudança vale a partir da próxima conversa por voz ou do próximo teste. Gravações em andamento nunca são interrompidas.',
  'settings.voiceDevices.outputNote':
    'Vale para a voz gerada pelo Burrowly, o áudio em tempo real e as prévias. A voz do sistema usa a saída do sistema operacional.',
  'settings.voiceDevices.footerNote':
    'Suas escolhas de áudio ficam salvas neste computador e valem para as próximas conversas por voz.',

  'settings.voiceDevices.status.systemDefault': 'Padrão do sistema',
  'settings.voiceDevices.status.custom': 'Ativo',
  'settings.voiceDevices.status.disconnectedFallback': 'Desconectado · usando o padrão',
  'settings.voiceDevices.status.osDefaultOnly': 'Só o padrão do sistema',
  'settings.voiceDevices.status.unavailable': 'Indisponível',
  'settings.voiceDevices.status.loading': 'Carregando...',
  'settings.voiceDevices.busy.saving': 'Salvando o dispositivo de áudio...',

  'settings.voiceDevices.toast.inputSaved': 'Microfone salvo.',
  'settings.voiceDevices.toast.outputSaved': 'Alto-falante salvo.',
  'settings.voiceDevices.toast.refreshed': 'Dispositivos de áudio atualizados.',
  'settings.voiceDevices.toast.refreshFailed': 'Não deu para atualizar os dispositivos de áudio.',
  'settings.voiceDevices.toast.saveFailed': 'Não deu para salvar o dispositivo de áudio.',

  'voice.noMicrophone': 'Nenhum microfone encontrado. Conecte ou ligue um e tente de novo.',
  'voice.microphoneGone':
    'O microfone foi desconectado, então a gravação terminou. Reconecte-o e tente de novo.',
  'voice.nothingHeard':
    'Não deu para ouvir nada. Veja se o microfone está ligado e sem mudo e fale de novo. ({details})',
  'voice.taken': 'O Burrowly já está ouvindo ou falando. Termine isso antes.',
  'voice.microphoneStuck': 'O microfone não respondeu a tempo. Reconecte-o e tente de novo.',
  'voice.microphoneBroken':
    'Não deu para abrir o microfone. Talvez outro programa esteja com ele só para si.',
  'voice.notPlayed': 'Não deu para tocar o som. Confira se há um alto-falante conectado.',
  'voice.noVoice': 'Seu sistema ainda não tem voz. Instale “speech-dispatcher” e tente de novo.',
};
