/** What another machine has to know, shown once: of the token, only a digest is kept. */
import { useEffect, useId, useRef, useState } from 'react';
import { packagesArePublished } from '../../../../protocol/integrations';
import { useI18n } from '../../app/i18n';
import { Button } from '../../kit/Button';
import { CredentialOkIcon } from '../../kit/icons';
import { ModalDialog } from '../../kit/ModalDialog';
import type { RemoteTokenHandoff } from './RemotePanel';

/**
 * With published packages npx fetches the command by itself; otherwise the check relies on the
 * install commands that the dialog then shows as well.
 */
const checkCommand = packagesArePublished ? 'npx -y @burrowly/cli@latest status' : 'burrowly status';

/** Into the home there, where nobody has to be root. */
const installCommands = (commandPackage: string) =>
  `scp ${/^[\w@./-]+$/.test(commandPackage) ? commandPackage : `'${commandPackage}'`} you@server:
ssh you@server npm install --global --prefix .local ./burrowly-cli.tgz`;

/** Then only a tunnel leads here from elsewhere. */
const isThisComputer = (endpoint: string): boolean => endpoint.startsWith('tcp://127.');

/** SSH leaves the file of the last connection there, and takes none that exists. */
const ownWay = (endpoint: string) =>
  `ssh you@server rm -f .burrowly.sock
ssh -R /home/you/.burrowly.sock:${endpoint.replace('tcp://', '')} you@server
export BURROWLY_REMOTE_ENDPOINT="$HOME/.burrowly.sock"`;

/**
 * Events that each get the same command in the settings below.
 */
const hooks = ['UserPromptSubmit', 'PreToolUse', 'PermissionRequest', 'Notification', 'Stop', 'SessionEnd'];
/**
 * Built as text to be pasted. Joining with a comma and a line break puts commas between the
 * entries and none after the last, as JSON demands.
 */
const hookSettings = `{
  "hooks": {
${hooks.map(event => `    "${event}": [{ "hooks": [{ "type": "command", "command": "burrowly hook" }] }]`).join(',\n')}
  }
}`;

/**
 * Shows the client id and token along with the commands that set up the other machine. Neither a
 * click on the backdrop nor Escape closes it, because the token cannot be shown again; the button
 * at the bottom does. Without an endpoint the commands give way to a note, while id and token
 * remain visible.
 */
export function TokenDialog({ handoff, onDismiss }: { handoff: RemoteTokenHandoff; onDismiss(): void }) {
  const { t } = useI18n();
  const [titleId, warningId] = [useId(), useId()];
  const { clientId, token } = handoff.result;
  // The endpoint may be undefined here, which lines would print as that very word; lines is
  // therefore called only in the branch where an endpoint exists.
  const variables = {
    BURROWLY_REMOTE_ENDPOINT: handoff.endpoint,
    BURROWLY_REMOTE_CLIENT_ID: clientId,
    BURROWLY_REMOTE_TOKEN: token,
  };
  // Writes one assignment per variable for the given shell prefix: 'export ' gives export
  // BURROWLY_REMOTE_CLIENT_ID="c2", and '$env:' gives $env:BURROWLY_REMOTE_CLIENT_ID="c2".
  const lines = (start: string) =>
    Object.entries(variables)
      .map(([name, value]) => `${start}${name}="${value}"`)
      .join('\n');
  return (
    <ModalDialog
      isOpen
      className="detail remote-token"
      titleId={titleId}
      descriptionId={warningId}
      closeOnBackdropClick={false}
      preventEscapeClose
    >
      <header className="detail-head">
        <span className="remote-sign remote-sign-good">
          <CredentialOkIcon size={22} />
        </span>
        <div className="detail-name">
          <h2 id={titleId}>{t('settings.remote.tokenModal.title')}</h2>
        </div>
      </header>
      <div className="detail-body">
        <p id={warningId} className="note note-orange">
          {t('settings.remote.tokenModal.warning')}
        </p>
        <div className="field">
          <span className="eyebrow">{t('settings.remote.tokenModal.clientIdLabel')}</span>
          <code className="remote-secret">{clientId}</code>
        </div>
        <Copied label={t('settings.remote.tokenModal.tokenLabel')} text={token} isSecret />
        <section className="section">
          <h3>{t('settings.remote.tokenModal.guidanceTitle')}</h3>
          {handoff.endpoint ? (
            <>
              {!packagesArePublished && (
                <Copied
                  label={t('remote.install')}
                  text={installCommands(handoff.commandPackage)}
                  hint={t('remote.installHow')}
                />
              )}
              <Copied
                label={t('settings.remote.tokenModal.posixLabel')}
                text={lines('export ')}
                hint={t('remote.environment')}
              />
              {isThisComputer(handoff.endpoint) && (
                <Copied
                  label={t('remote.shared')}
                  text={ownWay(handoff.endpoint)}
                  hint={t('remote.sharedHow')}
                />
              )}
              <Copied label={t('settings.remote.tokenModal.powerShellLabel')} text={lines('$env:')} />
              <Copied
                label={t('settings.remote.tokenModal.cliCheckLabel')}
                text={checkCommand}
                hint={t('settings.remote.tokenModal.cliCheckExplanation')}
              />
              <Copied label="Claude Code" text={hookSettings} hint={t('remote.agents')} />
            </>
          ) : (
            <p className="note">{t('settings.remote.tokenModal.noEndpointGuidance')}</p>
          )}
        </section>
      </div>
      <footer className="detail-actions">
        <Button size="compact" onClick={onDismiss}>
          {t('settings.remote.tokenModal.done')}
        </Button>
      </footer>
    </ModalDialog>
  );
}

/**
 * How long a copy button says that it has copied.
 */
const shownMs = 2000;

/**
 * One labelled text with its copy button. isSecret changes the words on the button and the element
 * around the text, not whether the text can be read. Each instance has its own state and timer, so
 * copying one leaves the labels of the others alone.
 */
function Copied(props: { label: string; text: string; hint?: string; isSecret?: boolean }) {
  const { label, text, hint, isSecret = false } = props;
  const { t } = useI18n();
  const [isCopied, setCopied] = useState(false);
  // A ref, since a new timer needs no render and the cleanup below must find the latest one.
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Stops a pending reset when the dialog closes within the two seconds.
  useEffect(() => () => clearTimeout(timer.current), []);
  const copyIt = isSecret ? 'settings.remote.tokenModal.copyToken' : 'remote.copy';
  const action = t(isCopied ? 'settings.remote.tokenModal.copied' : copyIt);
  async function copy(): Promise<void> {
    // Awaited first, so the button claims success only after the clipboard has taken the text. On
    // a refusal the click handler swallows the error and the label stays as it was.
    await navigator.clipboard.writeText(text);
    setCopied(true);
    // A second click starts the time afresh: after clicks at 0 and 1500 ms the label goes back at
    // 3500 ms, not at 2000.
    clearTimeout(timer.current);
    // setTimeout passes its third argument on, so this calls setCopied(false).
    timer.current = setTimeout(setCopied, shownMs, false);
  }
  return (
    <div className="field">
      <div className="remote-copied">
        <span className="eyebrow">{label}</span>
        <Button
          variant="secondary"
          size="compact"
          ariaLabel={`${action}: ${label}`}
          onClick={() => void copy().catch(() => {})}
        >
          {action}
        </Button>
      </div>
      {isSecret ? <code className="well remote-secret">{text}</code> : <pre className="well">{text}</pre>}
      {hint && <p className="hint">{hint}</p>}
    </div>
  );
}
