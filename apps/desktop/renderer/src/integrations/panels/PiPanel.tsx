/** Pi is set up from inside Pi. */
import { useI18n } from '../../app/i18n';
import { Section } from '../../kit/sections';
import type { PanelProps } from './sections';

/**
 * Each command is shown with the package from the snapshot behind it, so the strings end before
 * the package name. They are also the React keys and must differ from each other.
 */
const commands = [
  ['integrations.pi.globalInstall', 'pi install'],
  ['integrations.pi.projectInstall', 'pi install -l'],
  ['integrations.pi.remove', 'pi remove'],
] as const;

/**
 * Shown as they stand, to be typed in Pi; the words in angle brackets are places to fill in.
 */
const slashCommands = [
  '/burrowly status',
  '/burrowly test',
  '/burrowly react <reaction>',
  '/burrowly say <message>',
];

/**
 * Needs nothing but the package: there is no status and no button here.
 */
export function PiPanel({ snapshot: { piPackage } }: PanelProps) {
  const { t } = useI18n();
  return (
    <Section eyebrow="integrations.pi.manualSetup" title="integrations.pi.extension">
      <p className="hint">{t('integrations.pi.intro')}</p>
      <dl className="well commands">
        {commands.map(([captionKey, command]) => (
          <div key={command}>
            <dt className="eyebrow">{t(captionKey)}</dt>
            <dd>
              <code className="to-copy">
                {command} {piPackage}
              </code>
            </dd>
          </div>
        ))}
      </dl>
      <div className="well commands">
        <p className="eyebrow">{t('integrations.pi.slashCommands')}</p>
        {slashCommands.map(command => (
          <code key={command}>{command}</code>
        ))}
      </div>
      <p className="hint">{t('integrations.pi.outro')}</p>
    </Section>
  );
}
