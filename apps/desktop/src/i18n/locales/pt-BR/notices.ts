/** What tells people what happened, and what they can do about it. */
import type { Translation } from '../translation';

/**
 * Holds Brazilian Portuguese texts as one flat object of dotted keys, covering errors, pets,
 * plugins, integrations, providers, voice and the local network. Names in braces, such as {file}
 * or {host}, are slots that nothing here fills, so they must stay spelled as they are: with min 1
 * and max 5 filled in, 'plugins.config.between' reads “Aqui vai um número de 1 a 5.” Singular and
 * plural are separate keys, as in 'assistant.archive.one' and 'assistant.archive.count'.
 * `satisfies` checks the object against Translation while `as const` keeps each text's literal
 * type. Several keys recur in problems.ts and voice-devices.ts as separate strings, so rewording
 * one leaves the other unchanged.
 */
export const notices = {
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
  'problem.diskFull': 'O disco está cheio. Libere um espacinho e tente de novo.',
  'pet.pictureLeftOut': 'Não dá para mostrar esta imagem.',
  'problem.tooHeavyFile': 'A imagem {file} é pesada demais para ser desenhada.',
  'problem.tooHeavy': 'Esta imagem é pesada demais para ser desenhada.',
  'controlCenter.stopped': 'A Central de controle parou.',
  'controlCenter.stopped.text': 'Carregue-a de novo para continuar. O que você não tinha salvo lá se perdeu.',
  'controlCenter.stopped.loadAgain': 'Carregar de novo',
  'problem.readOnly': 'Este disco é só para leitura, então não dá para salvar nada nele.',
  'problem.portInUse': 'Outro programa usa esta porta. Escolha outra.',
  'problem.addressNotHere': 'Este computador não tem esse endereço agora. Escolha um dos que ele tem.',
  'problem.portForbidden': 'As portas abaixo de 1024 são do sistema. Escolha uma mais alta.',
  'problem.unknown': 'Não deu certo. Na pasta de logs há mais detalhes.',
  'pets.status.away': 'Os arquivos dele não estão aí. Ele volta com eles.',
  'pets.status.unreadable': 'Agora não dá para ler os arquivos dele.',
  'pets.status.damaged': 'Os arquivos dele estão com defeito. Instale de novo.',
  'pet.menu.chat': 'Conversar com o pet',
  'tray.hiddenForNow': 'Ele volta quando houver novidades',
  'tray.cleanScreen': 'Até lá, sua tela fica limpa',
  'letter.sealed': 'Clique para ler',
  'pet.hidden': 'Ele volta se houver novidades. Para a tela ficar limpa, pause todos os pets.',
  'start.failed': 'O Burrowly não consegue abrir.',
  'start.folder': 'Ele guarda os arquivos em {folder}',
  'start.close': 'Fechar',
  'problem.dismiss': 'Fechar esta mensagem',
  'pets.wardrobe.undoReset': 'Recuperar minhas regras',
  'pets.noneThere':
    'O Burrowly não achou nenhum pet ali. Ele precisa de uma pasta ou de um ZIP com um pet.json, as imagens do pet e nada mais.',
  'pets.zip.redirected':
    'O link leva a outro endereço, e o Burrowly não segue nenhum. Peça um que leve direto ao ZIP. Num hotel ou num trem, entre primeiro na rede.',
  'pets.zip.intruder': 'O ZIP contém algo que não é de pet nenhum: {file}. Tire-o e tente de novo.',
  'pets.unsound': 'O Burrowly não consegue usar este pet. Conte a quem o fez: “{details}”',
  'pets.zip.mixed':
    'O ZIP contém mais do que a pasta do pet. Os Macs, por exemplo, acrescentam uma chamada __MACOSX. Tire o que estiver ao lado do pet e tente de novo.',
  'pets.catalog.offline':
    'Não dá para abrir o catálogo de pets. Confira sua conexão com a internet e tente de novo.',
  'pets.catalog.loading': 'Procurando mais pets…',
  'pets.none.title': 'Ninguém em casa ainda',
  'pets.none.description': 'Os pets deste tipo vão aparecer aqui.',
  'pets.none.showAll': 'Ver todos os pets',
  'pets.done.installed': '{name} já é de casa.',
  'pets.done.default': '{name} agora é sua companhia.',
  'pets.done.removed': '{name} se mudou.',
  'settings.showOnLaunch': 'Desativado, o Burrowly espera na bandeja e seu pet vem quando você chamar.',
  'settings.online':
    'A cada início, o Burrowly pergunta ao GitHub se há uma versão nova. Novos pets e plugins virão do catálogo, quando ele estiver no ar.',
  'settings.shortcut.ours': 'Essas teclas já são de “{title}”.',
  'settings.shortcut.wayland':
    'No Wayland, a maioria dos programas fica com estas teclas só para si enquanto você os usa.',
  'settings.lan.problem.token':
    'Este computador não tem o token do servidor. Saia do Burrowly, coloque em BURROWLY_LAN_TOKEN o que está no arquivo lan-token de lá e abra o Burrowly de novo.',
  'settings.lan.problem.name':
    'Outro computador daqui também se chama {host}. Saia do Burrowly, dê outro nome a este com BURROWLY_LAN_HOSTNAME e abra o Burrowly de novo.',
  'settings.lan.problem.port':
    'Outro programa deste computador usa a porta {port}, então nenhum pet pode fazer visitas. Feche esse programa ou escolha outra porta para todos os computadores com BURROWLY_LAN_PORT.',
  'settings.lan.now.off':
    'Os pets podem visitar colegas na mesma rede. O guia explica como preparar isso, em “Visits”.',
  'settings.lan.now.server':
    'Os computadores dos seus colegas se conectam a este. Arraste um pet até uma borda da tela, e ele corre para o próximo.',
  'settings.lan.now.joining': 'Este computador está entrando no escritório…',
  'settings.lan.now.client':
    'Este computador já está no escritório. Arraste um pet até uma borda da tela, e ele corre para o próximo.',
  'settings.lan.listElsewhere': 'A lista está no servidor',
  'settings.lan.listElsewhereDescription': '{server} sabe quais computadores estão lá.',
  'settings.lan.problem.server':
    '{server} não responde. Confira se o Burrowly está aberto lá como servidor e se BURROWLY_LAN_SERVER indica o computador certo.',
  'settings.notKept':
    'O Burrowly não conseguiu ler os ajustes salvos e começou do zero. O que você mudar agora se perde quando ele fechar. Confira quem pode ler o arquivo burrowly-state.json e abra o Burrowly de novo.',
  'integrations.enable': 'Ativar',
  'integrations.asking': 'Perguntando…',
  'integrations.update': 'Atualizar',
  'integrations.busy.updating': 'Atualizando',
  'integrations.petNow': 'Pet de agora: {pet}. Clique em “Atualizar” para trocar pelo que você escolheu.',
  'integrations.petForAll':
    'O próximo agente que você instalar ou atualizar, seja qual for, fica com este pet.',
  'integrations.petGone': '{pet} (não está mais aqui)',
  'integrations.part.installed': 'Instalado',
  'integrations.part.missing': 'Não instalado',
  'integrations.part.outdated': 'Precisa de atualização',
  'integrations.part.unreadable': 'Não pode ser alterado',
  'integrations.claude.permission.entry':
    'O Claude Code pergunta toda vez se seu pet pode falar. Para permitir de vez, acrescente isto à lista “allow” dentro de “permissions” em ~/.claude/settings.json',
  'integrations.claude.permission.block':
    'O Claude Code pergunta toda vez se seu pet pode falar. Para permitir de vez, acrescente esta linha logo depois da primeira chave em ~/.claude/settings.json',
  'integrations.claude.untold':
    'O Claude Code não sabe quando deixar seu pet falar: o Burrowly não mexe em um CLAUDE.md que seja link, esteja protegido ou seja muito grande. Todo o resto funciona.',
  'integrations.openclaw.chat':
    'Seu pet não consegue acompanhar o “openclaw chat”, que não carrega o plugin do Burrowly. Ele acompanha o “openclaw tui”.',
  'integrations.openclaw.nixFolder':
    'Acrescente o plugin do Burrowly à sua configuração do Nix. Ele está nesta pasta:',
  'integrations.connected': '{name} conectado. Seu pet entra na dança na próxima vez que você abrir.',
  'integrations.label.notDetected': 'Não encontrado',
  'integrations.label.nodeRequired': 'Precisa do Node.js',
  'integrations.label.error': 'Erro: precisa de atenção',
  'integrations.label.commandsUnavailable': 'Faltam comandos do Burrowly',
  'integrations.label.needsSetup': 'Falta configurar',
  'integrations.label.unverified': 'Instalado, não verificado',
  'integrations.label.custom': 'Instalado, personalizado',
  'integrations.label.configured': 'Configurado',
  'integrations.label.needsAttention': 'Precisa de atenção',
  'integrations.label.ready': 'Pronto',
  'integrations.label.notConfigured': 'Não configurado',
  'integrations.label.disabled': 'Desativado',
  'integrations.label.conflict': 'Conflito',
  'integrations.label.configError': 'Erro de configuração',
  'integrations.label.readError': 'Erro de leitura',
  'integrations.label.managedExternally': 'Gerenciado externamente',
  'integrations.label.statusUnavailable': 'Estado desconhecido',
  'integrations.label.unsupported': 'Sem suporte',
  'integrations.label.invalid': 'Inválido',
  'integrations.devin.untried':
    'O Burrowly ainda não foi testado com o Devin, por isso deixa uma cópia dos seus ajustes ao lado deles.',
  'integrations.hooksStay':
    'A entrada MCP saiu, mas com estes hooks seu pet ainda acompanha o trabalho. “Remover hooks” acaba com isso.',
  'plugins.lost':
    'O Burrowly não conseguiu ler a lista de plugins e começou uma nova. Instale de novo o que faltar aqui.',
  'plugins.outOfReach':
    'O Burrowly não consegue ler a lista de plugins agora, então nenhum está funcionando. Eles começam assim que ele conseguir. Veja quem pode ler o arquivo burrowly-plugin-state.json.',
  'plugins.none.title': 'Nenhum plugin ainda',
  'plugins.none.description':
    'Plugins ensinam truques novos aos seus pets. Para começar, carregue a pasta de um.',
  'plugins.catalog.loading': 'Procurando mais plugins…',
  'plugins.catalog.slow': 'O servidor demorou demais para responder. Tente de novo daqui a um minuto.',
  'plugins.catalog.offline':
    'Não dá para abrir o catálogo de plugins. Confira sua conexão com a internet e tente de novo.',
  'plugins.catalog.damaged':
    'O download não é o que o catálogo promete, então nada foi instalado. Tente mais tarde.',
  'plugins.uninstall.goes': 'As configurações e tudo o que ele guardou também vão embora.',
  'plugins.refreshDeclined': 'O plugin fica como estava.',
  'plugins.config.choose': 'Escolher…',
  'plugins.config.unsaved': 'Ainda não salvo',
  'plugins.config.between': 'Aqui vai um número de {min} a {max}.',
  'plugins.config.atLeast': 'O mínimo aqui é {min}.',
  'plugins.config.atMost': 'O máximo aqui é {max}.',
  'plugins.config.unfit':
    'Esta versão do plugin não consegue usar o que você tinha escolhido em: {fields}. Abaixo está o que ela usa agora.',
  'plugins.command.set': 'Definir',
  'plugins.command.onePerLine': 'Um por linha.',
  'plugins.command.date': 'AAAA-MM-DD',
  'plugins.noManifest': 'A pasta “{folder}” não tem plugin: falta o arquivo burrowly.plugin.json.',
  'plugins.panelClosed': 'Uma janela de “{name}” parou de responder, e o Burrowly a fechou.',
  'plugins.problem.hangs': 'Este plugin parou de responder, e o Burrowly o encerrou.',
  'plugins.problem.memory': 'Este plugin usou memória demais, e o Burrowly o encerrou.',
  'plugins.problem.crashed': 'Este plugin travou e fechou. O Burrowly continua tentando abri-lo de novo.',
  'plugins.problem.late': 'Este plugin demorou demais para abrir.',
  'plugins.problem.exportsNothing':
    'O script deste plugin não exporta nenhuma função que o Burrowly possa iniciar.',
  'plugins.namedLikeUs': 'Plugin “{name}”',
  'plugins.missed':
    'Não consigo fazer {names} voltar a funcionar. Algo que você esperava pode não ter chegado.',
  'plugins.missed.why': 'Ver por quê',
  'plugins.practices': 'Práticas',
  'plugins.chooseSound': 'Escolha um som',
  'plugins.chooseFile': 'Escolha um arquivo para um plugin',
  'plugins.chooseFiles': 'Escolha arquivos para um plugin',
  'plugins.saveFile': 'Salve o que um plugin criou',
  'start.silent':
    'O Burrowly já está aberto, mas não responde. Tente de novo em um minuto. Se não adiantar, saia da sessão e entre de novo.',
  'start.onOtherDesktop':
    'O Burrowly já está aberto na sua outra área de trabalho neste computador. Feche-o lá para ter seus pets aqui.',
  'start.onOtherComputer':
    'O Burrowly já está aberto no computador {host}, que compartilha sua pasta pessoal. Feche-o lá para ter seus pets aqui. Se ele desligou de repente, ligue-o de novo primeiro.',
  'start.elsewhere':
    'O Burrowly ainda está abrindo em outro computador que compartilha sua pasta pessoal. Espere um minuto e abra-o aqui de novo.',
  'problem.keyring':
    'Suas chaves ficam no chaveiro do sistema, e agora o Burrowly não consegue chegar até ele. Desbloqueie o chaveiro, ou instale um, como o GNOME Keyring ou o KWallet, e tente de novo.',
  'providers.defaultVoice': 'padrão',
  'providers.systemVoice': 'Voz do sistema ({voice})',
  'providers.noKey': 'Sem chave de API',
  'providers.newServer':
    'Este é outro servidor. O que foi salvo para o antigo não vai para lá: digite de novo a chave e os valores dos seus próprios cabeçalhos.',
  'providers.whatGoes':
    'Este modelo recebe o que você diz ao seu pet e as últimas conversas de vocês, mesmo as de antes desta escolha. Vão junto sua hora local, a personalidade do pet e o que os plugins descobrem.',
  'providers.openingMicrophone': 'Abrindo o microfone…',
  'providers.testing': 'Perguntando ao modelo…',
  'providers.voiceHeard': 'A voz funciona.',
  'providers.readyToTalk': 'Já pode conversar com você.',
  'providers.testFirst': 'Teste antes de salvar: o modelo responde com uma palavra.',
  'providers.callFirst': 'Teste antes de salvar: o modelo diz se pode conversar com você.',
  'providers.speakFirst': 'Grave uma amostra curta antes de salvar e leia o que foi entendido.',
  'providers.hearFirst': 'Ouça a voz antes de salvar.',
  'providers.testTimedOut':
    'O modelo ainda não respondeu. Se ele roda no seu computador, talvez ainda esteja carregando: tente de novo daqui a um minuto.',
  'providers.nobodyThere':
    'Nenhum modelo responde neste endereço. Confira o endereço e sua conexão com a internet. Se o modelo roda no seu computador, abra o programa dele. Depois tente de novo.',
  'providers.tryHttp':
    'Alguma coisa responde neste endereço, mas não com “https://”. Se o modelo roda no seu computador, comece o endereço com “http://”.',
  'providers.noModelThere':
    'Alguma coisa responde neste endereço, mas não é um modelo. Confira o endereço: a maioria termina em “/v1”.',
  'providers.checkKey': 'O provedor não aceita esta chave de API. Confira a chave.',
  'providers.topUp': 'Sua conta lá está sem créditos. Recarregue e tente de novo.',
  'providers.pasteKey': 'Primeiro, cole sua chave de API.',
  'providers.checkModel': 'O provedor não conhece este modelo. Confira o nome dele e o endereço.',
  'providers.tryLater': 'O modelo está ocupado demais agora. Tente de novo daqui a um minuto.',
  'providers.tryAnother': 'O modelo não responde nada que o Burrowly possa usar. Tente outro.',
  'providers.brokenKey': 'Esta chave de API não está inteira. Copie de novo e cole aqui.',
  'providers.authHeader': 'Nome do cabeçalho',
  'providers.removeHeader': 'Remover este cabeçalho',
  'providers.authForm': 'Valor do cabeçalho',
  'pets.source.title': 'Instalar pet',
  'pets.source.question': 'Instalar o pet de um ZIP ou de uma pasta?',
  'pets.source.hint': 'Primeiro escolha de onde ele vem, depois o arquivo ou a pasta.',
  'pets.source.zip': 'ZIP',
  'pets.source.folder': 'Pasta',
  'pets.source.fromZip': 'Instalar pet de um ZIP',
  'pets.source.fromFolder': 'Instalar pet de uma pasta',
  'pets.link.title': 'Adicionar pet ao Burrowly',
  'pets.link.askNamed': 'Adicionar “{name}” ao Burrowly?',
  'pets.link.ask': 'Adicionar este pet ao Burrowly?',
  'pets.link.detail': 'Ele será baixado de {host}. Só instale pets de sites em que você confia.',
  'pets.link.failed': 'Não deu para adicionar o pet',
  'pets.link.invalid': 'Este link de instalação do Burrowly não é válido.',
  'pets.link.notAddedNamed': 'Não deu para adicionar “{name}” ao Burrowly.',
  'pets.link.notAdded': 'Não deu para adicionar este pet ao Burrowly.',
  'plugins.consent.title': 'Carregar plugin do Burrowly?',
  'plugins.consent.question': 'Carregar {name}?',
  'plugins.consent.agree': 'Carregar plugin',
  'plugins.consent.permissions': 'Permissões: {permissions}',
  'plugins.consent.endpoints': 'Endereços na rede: {hosts}',
  'plugins.consent.noEndpoints': 'Nenhum declarado',
  'plugins.consent.localNetwork':
    'Acesso à rede local: pode se conectar a serviços deste computador e da sua rede.',
  'assistant.failed': 'Não consegui fazer isso.',
  'assistant.interrupted': 'Ainda lhe devo uma resposta.',
  'assistant.needsInformation': 'Preciso de mais informações para terminar.',
  'assistant.missed': 'Isto não funcionou: {actions}.',
  'assistant.maybeMissed': 'Não sei se isto funcionou: {actions}.',
  'assistant.needsModel':
    'Não consigo pensar sem um modelo. Escolha um na Central de controle, em “Provedores”.',
  'voice.noMicrophone': 'Nenhum microfone encontrado. Conecte ou ligue um e tente de novo.',
  'voice.microphoneGone':
    'O microfone foi desconectado, então a gravação terminou. Reconecte-o e tente de novo.',
  'voice.nothingHeard':
    'Não deu para ouvir nada. Veja se o microfone está ligado e sem mudo e fale de novo. ({details})',
  'voice.microphoneStuck': 'O microfone não respondeu a tempo. Reconecte-o e tente de novo.',
  'voice.microphoneBroken':
    'Não deu para abrir o microfone. Talvez outro programa esteja com ele só para si.',
  'voice.notPlayed': 'Não deu para tocar o som. Confira se há um alto-falante conectado.',
  'voice.noVoice': 'Seu sistema ainda não tem voz. Instale “speech-dispatcher” e tente de novo.',
  'talk.needsModel':
    'Não consigo ouvir você sem um modelo. Escolha um na Central de controle, em “Provedores”.',
  'talk.heardNothing': 'Não ouvi nada. Pode falar de novo?',
  'talk.voiceFails': 'A voz que você escolheu para mim não está funcionando. {advice}',
  'talk.stillAnswering': 'Ainda estou na sua última mensagem. Fale comigo de novo quando eu terminar.',
  'talk.microphoneBusy': 'O microfone está ocupado. Tente de novo daqui a pouco.',
  'talk.voiceStuck': 'Minha voz travou. Você pode ler a resposta no chat ou perguntar de novo.',
  'talk.cutOff': 'A ligação caiu. Vamos tentar de novo?',
  'model.keyRefused':
    'Não consigo responder: o provedor do modelo não aceita sua chave de API. Confira a chave na Central de controle, em “Provedores”.',
  'model.noCredit':
    'Não consigo responder: sua conta no provedor do modelo está sem créditos. Recarregue e tente de novo.',
  'model.unknown':
    'Não consigo responder: o provedor não conhece este modelo. Confira o nome dele na Central de controle, em “Provedores”.',
  'model.busy': 'Meu modelo está ocupado demais agora. Tente de novo daqui a um minuto.',
  'model.slow':
    'Meu modelo demorou demais para responder. Tente de novo ou escolha um mais rápido na Central de controle, em “Provedores”.',
  'model.unreachable':
    'Não consigo falar com meu modelo. Confira sua conexão com a internet. Se o modelo roda no seu computador, abra o programa dele. Depois tente de novo.',
  'model.elsewhere':
    'Algo responde no endereço do meu modelo, mas não é um modelo. Confira o endereço na Central de controle, em “Provedores”.',
  'model.failed':
    'Meu modelo não respondeu como devia. Tente de novo ou escolha outro na Central de controle, em “Provedores”.',
  'assistant.archive.one': '{count} mensagem (máx. 200)',
  'assistant.archive.count': '{count} mensagens (máx. 200)',
  'assistant.archive.loading': 'Carregando as conversas...',
  'assistant.archive.clearing': 'Apagando...',
  'assistant.archive.found': '{count} de {total} mensagens',
  'assistant.archive.deleteFrom': 'Excluir a mensagem de {time}',
  'assistant.archive.deleted':
    'Mensagem excluída. Seu pet ainda pode se lembrar dela até o Burrowly ser iniciado de novo.',
  'assistant.archive.notDeleted': 'Não foi possível excluir esta mensagem.',
  'assistant.archive.noMatch': 'Nenhuma mensagem encontrada',
  'assistant.archive.showAll': 'Mostrar tudo',
  'assistant.archive.searchOther': 'Mude a busca para ver outras mensagens arquivadas.',
  'lan.unknownThere':
    'Voltei: {host} ainda não me conhece. Quando eu também estiver instalado lá, posso ir visitar.',
  'lan.unseenThere': 'Voltei: em {host} não querem ver pets por enquanto. Vou visitar outra hora.',
  'lan.backToWork': 'Opa, preciso voltar ao trabalho!',
  'pet.due': 'Previsto: {time}',
  'pet.pointerOnly':
    'Para isso preciso de um teclado e de mais espaço, e nesta área de trabalho não tenho nenhum dos dois.',
  'remote.addresses': 'Este computador:',
  'remote.steps.place': 'Escolha abaixo um endereço e uma porta',
  'remote.placeFirst': 'Primeiro escolha um endereço e uma porta.',
  'remote.steps.listen': 'Ative a escuta',
  'remote.steps.pair': 'Pareie seu servidor e copie lá o que a janela mostra',
  'remote.install': 'Instale o comando, uma vez só',
  'remote.installHow':
    'Rode estas linhas neste computador, com o nome do seu servidor. Ele precisa do Node.js.',
  'remote.environment': 'Coloque estas linhas no fim do ~/.profile do servidor e entre lá de novo.',
  'remote.shared': 'Se outras pessoas também usam o servidor',
  'remote.sharedHow':
    'Quem ocupar a porta no servidor antes de você ouve tudo o que é para o seu pet. Um arquivo na sua pasta pessoal de lá é só seu: conecte com as duas primeiras linhas e ponha a terceira no lugar da primeira linha acima.',
  'remote.agents':
    'Coloque isto em ~/.claude/settings.json no servidor. Outros agentes rodam “burrowly hook” nos hooks deles.',
  'teams.checkIn.kept':
    'Sua resposta está guardada aqui e será compartilhada assim que der para falar com sua organização.',
  'teams.checkIn.late': 'Sua última resposta chegou tarde demais',
  'teams.checkIn.lateWhy':
    'Sua organização mudou a pergunta nesse meio-tempo, então a resposta não pôde ser compartilhada.',
  'teams.checkIn.lateNote': 'Sua nota fica guardada para a próxima pergunta.',
  'teams.issue.taken':
    'Você já tem {name} por conta própria, então não há lugar para o da sua organização. Remova o seu e sincronize de novo.',
  'teams.checkIn.over': 'Este check-in não está mais pendente.',
  'teams.checkIn.changed':
    'Sua organização acabou de mudar este check-in. Dê mais uma olhada e compartilhe sua resposta.',
  'teams.checkIn.unreadable':
    'O Burrowly não entende os check-ins da sua organização. Atualizar o Burrowly pode ajudar.',
  'teams.checkIn.paused':
    'Por enquanto, o mascote não pergunta nada neste computador. Ninguém na sua organização fica sabendo da pausa.',
  'dashboard.oneReaction': 'reação',
  'pets.wardrobe.month': 'Mês',
  'pets.wardrobe.day': 'Dia',
  'plugins.answer.missing': 'Falta responder “{field}”.',
  'plugins.answer.noNumber': '“{field}” pede um número.',
  'plugins.answer.tooSmall': 'O número de “{field}” é pequeno demais.',
  'plugins.answer.tooLarge': 'O número de “{field}” é grande demais.',
  'plugins.answer.tooLong': 'O texto de “{field}” é longo demais.',
  'pets.outfit.pajamas': 'Pijama',
  'pets.outfit.weekend': 'Fim de semana',
  'pets.outfit.halloween': 'Halloween',
  'pets.outfit.holidays': 'Festas de fim de ano',
  'pets.outfit.summer': 'Verão',
} as const satisfies Translation;
