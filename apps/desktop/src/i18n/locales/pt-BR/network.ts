/** Other machines: pets that visit over the LAN, agents that reach the pet from afar. */
import type { network as english } from '../en/network';

/**
 * Words two network features in Brazilian Portuguese: pets that run between office computers, and
 * remote agents that ask the default pet to react or speak. Most keys begin with settings,
 * although they live apart from the settings part; index.ts spreads this object after that one, so
 * an equal key would take its text from here. The lan keys outside settings are lines the pet says
 * in the first person, and the remote keys outside settings are setup instructions. Types check
 * the keys but not the placeholders, nor the commands and variable names quoted inside the texts.
 */
export const network: Record<keyof typeof english, string> = {
  'settings.lan.eyebrow': 'Pet do escritório',
  'settings.lan.title': 'Modo LAN',
  'settings.lan.description':
    'Veja como anda o coordenador do pet compartilhado do escritório (experimental).',
  'settings.lan.refresh': 'Atualizar',
  'settings.lan.mode': 'Modo',
  'settings.lan.host': 'Este computador',
  'settings.lan.server': 'Servidor',
  'settings.lan.auth': 'Autenticação',
  'settings.lan.authToken': 'Token',
  'settings.lan.authEnv': 'Token do ambiente',
  'settings.lan.authStored': 'Token salvo',
  'settings.lan.authGenerated': 'Token gerado',
  'settings.lan.authInsecure': 'Sem segurança',
  'settings.lan.authNone': 'Nenhuma',
  'settings.lan.tokenHint': 'Dica do token',
  'settings.lan.tokenHintValue': 'Termina em {hint}',
  'settings.lan.currentOwner': 'Com quem está',
  'settings.lan.persistedOwner': 'Com quem ficou salvo',
  'settings.lan.clients': 'Clientes',
  'settings.lan.topology': 'Disposição',
  'settings.lan.topologyConfigured': '{hosts} computadores / {links} ligações',
  'settings.lan.topologyFallback': 'Por ordem de nome',
  'settings.lan.topologyWarnings': 'Avisos da disposição',
  'settings.lan.topologyWarningsDescription': 'Estas ligações podem mandar o pet para o lugar errado.',
  'settings.lan.topologySelfReference': 'Um computador não pode mandar o pet para si mesmo.',
  'settings.lan.topologyMissingReverse':
    'Adicione {neighbor}.{reverse} = {host} para o pet poder ir e voltar.',
  'settings.lan.warning': 'Aviso',
  'settings.lan.none': 'Nenhum',
  'settings.lan.connectedHosts': 'Computadores conectados',
  'settings.lan.connectedHostsDescription': 'Os que estão ligados ao servidor agora.',
  'settings.lan.noPosition': 'Posição não informada',
  'settings.lan.owner': 'Está com o pet',
  'settings.lan.connected': 'Conectado',
  'settings.lan.noClients': 'Nenhum computador ainda',
  'settings.lan.noClientsDescription': 'Inicie o modo LAN nos outros computadores para eles aparecerem aqui.',
  'settings.lan.problem.token':
    'Este computador não tem o token do servidor. Saia do Burrowly, coloque em BURROWLY_LAN_TOKEN o que está no arquivo lan-token de lá e abra o Burrowly de novo.',
  'settings.lan.problem.name':
    'Outro computador daqui também se chama {host}. Saia do Burrowly, dê outro nome a este com BURROWLY_LAN_HOSTNAME e abra o Burrowly de novo.',
  'settings.lan.problem.port':
    'Outro programa deste computador usa a porta {port}, então nenhum pet pode fazer visitas. Feche esse programa ou escolha outra porta para todos os computadores com BURROWLY_LAN_PORT.',
  'settings.lan.problem.server':
    '{server} não responde. Confira se o Burrowly está aberto lá como servidor e se BURROWLY_LAN_SERVER indica o computador certo.',
  'settings.lan.now.off':
    'Os pets podem visitar colegas na mesma rede. O guia explica como preparar isso, em “Visits”.',
  'settings.lan.now.server':
    'Os computadores dos seus colegas se conectam a este. Arraste um pet até uma borda da tela, e ele corre para o próximo.',
  'settings.lan.now.joining': 'Este computador está entrando no escritório…',
  'settings.lan.now.client':
    'Este computador já está no escritório. Arraste um pet até uma borda da tela, e ele corre para o próximo.',
  'settings.lan.listElsewhere': 'A lista está no servidor',
  'settings.lan.listElsewhereDescription': '{server} sabe quais computadores estão lá.',

  'settings.remote.eyebrow': 'Integração pela rede',
  'settings.remote.title': 'Controle remoto por agentes',
  'settings.remote.description':
    'Deixe agentes de confiança, em redes privadas, verem o status do pet e pedirem reações ou balões ao seu pet padrão.',
  'settings.remote.saveConfig': 'Salvar ajustes da escuta',
  'settings.remote.notice.eyebrow': 'Alcance e segurança',
  'settings.remote.notice.body':
    'O controle remoto só alcança o pet padrão (reações e fala). Quem se conecta não tem acesso a arquivos, mídia, histórico de prompts, resultados de ferramentas, credenciais nem ao estado do sistema.',

  'settings.remote.status.label': 'Status da escuta',
  'settings.remote.status.listening': 'Ouvindo em {address}:{port}',
  'settings.remote.status.disabled': 'Desativada',
  'settings.remote.status.error': 'Parada / com erro',
  'settings.remote.enable.label': 'Ativar o controle remoto',
  'settings.remote.enable.description':
    'Recebe conexões TCP sem criptografia de clientes pareados, em redes privadas.',
  'settings.remote.bindAddress.label': 'Endereço',
  'settings.remote.bindAddress.placeholder': 'ex.: 127.0.0.1 ou 192.168.1.50',
  'settings.remote.bindAddress.description':
    'Precisa ser o próprio computador (127.0.0.1) ou um endereço IPv4 privado. Endereços coringa (0.0.0.0) não são aceitos.',
  'settings.remote.port.label': 'Porta',
  'settings.remote.port.placeholder': 'ex.: 18420',
  'settings.remote.port.description': 'A porta TCP por onde os agentes chegam (1–65535).',

  'settings.remote.warning.title': 'Atenção: a conexão TCP não é criptografada',
  'settings.remote.warning.body':
    'O controle remoto v1 usa TCP puro, sem criptografia. Ative SOMENTE em uma rede privada de confiança ou em uma rede privada criptografada (como Tailscale ou WireGuard). Nunca exponha esta porta à internet, ao redirecionamento de portas nem a um Wi-Fi compartilhado ou desconhecido.',
  'settings.remote.warning.ack':
    'Entendo que a v1 usa TCP sem criptografia e confirmo que esta rede é privada e de confiança.',
  'settings.remote.warning.confirm': 'Ativar o controle remoto',
  'settings.remote.warning.cancel': 'Cancelar',

  'settings.remote.clients.title': 'Clientes pareados',
  'settings.remote.clients.description': 'Os agentes que você pareou e o que cada um pode fazer.',
  'settings.remote.clients.pairNew': 'Parear novo cliente',
  'settings.remote.clients.none':
    'Nenhum cliente pareado. Clique em “Parear novo cliente” para criar o acesso de um agente.',
  'settings.remote.clients.name': 'Nome',
  'settings.remote.clients.scopes': 'Permissões',
  'settings.remote.clients.lastActivity': 'Última atividade',
  'settings.remote.clients.status': 'Status',
  'settings.remote.clients.actions': 'Ações',
  'settings.remote.clients.active': 'Ativo',
  'settings.remote.clients.revoked': 'Revogado',
  'settings.remote.clients.rotate': 'Trocar token',
  'settings.remote.clients.revoke': 'Revogar',
  'settings.remote.clients.confirmRotateTitle': 'Trocar o token de pareamento?',
  'settings.remote.clients.confirmRotateBody':
    'O token atual de “{name}” deixa de valer na hora. O novo aparece uma única vez.',
  'settings.remote.clients.confirmRevokeTitle': 'Revogar o acesso do cliente?',
  'settings.remote.clients.confirmRevokeBody':
    '“{name}” perde o acesso na hora e não poderá mais pedir nada.',
  'settings.remote.clients.idLabel': 'ID: {id}',
  'settings.remote.clients.lastActive': 'Última atividade: {time}',
  'settings.remote.clients.neverActive': 'Nunca',

  'settings.remote.pairModal.title': 'Parear um novo agente',
  'settings.remote.pairModal.nameLabel': 'Nome do cliente ou agente',
  'settings.remote.pairModal.namePlaceholder': 'ex.: Claude Code, Cursor, computador do trabalho',
  'settings.remote.pairModal.scopesLabel': 'Permissões de acesso',
  'settings.remote.pairModal.scopeStatus': 'status (ver o status do pet padrão)',
  'settings.remote.pairModal.scopeReact': 'react (pedir reações ao pet)',
  'settings.remote.pairModal.scopeSay': 'say (mostrar balões de fala no pet padrão)',
  'settings.remote.pairModal.submit': 'Gerar token',

  'settings.remote.tokenModal.title': 'Token de pareamento: aparece uma única vez',
  'settings.remote.tokenModal.warning':
    'Este token aparece UMA ÚNICA VEZ e nunca fica salvo em texto puro nem nos logs. Copie agora.',
  'settings.remote.tokenModal.clientIdLabel': 'ID do cliente',
  'settings.remote.tokenModal.tokenLabel': 'Token Bearer',
  'settings.remote.tokenModal.guidanceTitle': 'Como configurar o agente',
  'settings.remote.tokenModal.noEndpointGuidance':
    'A escuta remota não está ativa. Configure e ative acima um endereço e uma porta válidos para ter o endpoint tcp://<address>:<port>.',
  'settings.remote.tokenModal.copyToken': 'Copiar',
  'settings.remote.tokenModal.copied': 'Copiado!',
  'settings.remote.tokenModal.done': 'Pronto',
  'settings.remote.tokenModal.posixLabel': 'Ambiente POSIX / Bash',
  'settings.remote.tokenModal.powerShellLabel': 'Ambiente PowerShell',
  'settings.remote.tokenModal.cliCheckLabel': 'Teste de conexão pela CLI',
  'settings.remote.tokenModal.cliCheckExplanation':
    'Confere a conexão pareada com uma só consulta de status.',

  'settings.remote.error.configInvalid': 'A configuração do controle remoto não é válida.',
  'settings.remote.error.pairFailed': 'Não deu para parear o cliente remoto.',
  'settings.remote.error.rotateFailed': 'Não deu para trocar o token do cliente.',
  'settings.remote.error.revokeFailed': 'Não deu para revogar o cliente.',

  'settings.toast.remoteConfigSaved': 'Ajustes da escuta remota salvos.',
  'settings.toast.remoteClientPaired': 'Novo agente pareado.',
  'settings.toast.remoteClientRotated': 'Token do agente trocado.',
  'settings.toast.remoteClientRevoked': 'Acesso do agente revogado.',

  'lan.unknownThere':
    'Voltei: {host} ainda não me conhece. Quando eu também estiver instalado lá, posso ir visitar.',
  'lan.unseenThere': 'Voltei: em {host} não querem ver pets por enquanto. Vou visitar outra hora.',
  'lan.backToWork': 'Opa, preciso voltar ao trabalho!',

  'remote.addresses': 'Este computador:',
  'remote.placeFirst': 'Primeiro escolha um endereço e uma porta.',
  'remote.install': 'Instale o comando, uma vez só',
  'remote.installHow':
    'Rode estas linhas neste computador, com o nome do seu servidor. Ele precisa do Node.js.',
  'remote.environment':
    'Coloque estas linhas no fim do ~/.profile do servidor e entre lá de novo. Se outras pessoas também o usam, rode antes “chmod 600 ~/.profile”, para que não leiam o token.',
  'remote.copy': 'Copiar',
  'remote.shared': 'Se outras pessoas também usam o servidor',
  'remote.sharedHow':
    'Quem ocupar a porta no servidor antes de você ouve tudo o que é para o seu pet. Um arquivo na sua pasta pessoal de lá é só seu: conecte com as duas primeiras linhas e ponha a terceira no lugar da primeira linha acima.',
  'remote.agents':
    'Coloque isto em ~/.claude/settings.json no servidor. Outros agentes rodam “burrowly hook” nos hooks deles.',

  'remote.steps.place': 'Escolha abaixo um endereço e uma porta',
  'remote.steps.listen': 'Ative a escuta, o que salva os dois',
  'remote.steps.pair': 'Pareie seu servidor e copie lá o que a janela mostra',
};
