/*
 * Draws the setup panel for Claude Code from one snapshot, which holds the state of the
 * connection, of the hooks and of the instructions separately. The shared sections show and change
 * the connection; the two boxes side by side handle the optional hooks and the included
 * instructions. Nothing is kept here: a button hands its step to the integrations object, whose
 * answer is merged into the snapshot, and the panel is drawn again from that.
 */
import type { MessageKey } from '../../../../src/i18n';
import { useI18n } from '../../app/i18n';
import { RemoveIcon, SquarePlusIcon, UpIcon } from '../../kit/icons';
import { Pill, type PillTone } from '../../kit/Pill';
import { Section } from '../../kit/sections';
import { keepsHooks } from '../agents';
import {
  ActionButton,
  CommandPaths,
  CommandSource,
  Connection,
  Json,
  Management,
  type PanelProps,
  Preview,
} from './sections';

/** Claude Code asks before it uses a tool of somebody else's, for each tool and project. */
const permission = {
  entry: '"mcp__burrowly"',
  block: '"permissions": { "allow": ["mcp__burrowly"] },',
};

/**
 * The parts of the snapshot may still be absent while the agents are being asked, so each read is
 * guarded and a missing part costs only its pill or hint. The permission note needs both a present
 * entry and a missing permission. That one value picks the wording and the snippet together:
 * 'entry' gives the bare tool name, 'block' the whole permissions object. The hook and instruction
 * steps name no agent to connect or disconnect, so their success text is the host's own message.
 */
export function ClaudePanel(props: PanelProps) {
  const { t } = useI18n();
  const { integrations, snapshot } = props;
  const { status, hookStatus, memoryStatus, preview } = snapshot;
  return (
    <>
      <CommandSource {...props} />
      <Connection {...props} of="claude" title="integrations.statusRouting">
        {status?.burrowlyEntry.present && hookStatus?.missingPermission && (
          <p className="note">
            {t(`integrations.claude.permission.${hookStatus.missingPermission}`)}
            <code className="to-copy">{permission[hookStatus.missingPermission]}</code>
          </p>
        )}
      </Connection>
      <Management
        {...props}
        of="claude"
        replace={status?.canReplace && 'replace'}
        remove={status?.canRemove && 'remove'}
      />
      <div className="side-by-side">
        <Section eyebrow="integrations.optional" title="integrations.claudeHooks">
          {hookStatus && <PartPill state={hookStatus.status} />}
          {hookStatus?.status === 'error' && <p className="hint">{hookStatus.message}</p>}
          {keepsHooks('claude', snapshot) && <p className="hint">{t('integrations.hooksStay')}</p>}
          <ActionButton
            integrations={integrations}
            step={{
              actions: ['install-hooks'],
              labelKey: 'integrations.installHooks',
              busyKey: 'integrations.busy.installingHooks',
            }}
            variant={hookStatus?.status === 'installed' ? 'secondary' : 'primary'}
            icon={<UpIcon />}
          />
          <ActionButton
            integrations={integrations}
            step={{
              actions: ['uninstall-hooks'],
              labelKey: 'integrations.removeHooks',
              busyKey: 'integrations.busy.removingHooks',
            }}
            variant="danger"
            icon={<RemoveIcon />}
            disabled={hookStatus?.status === 'needs_setup'}
          />
        </Section>
        <Section eyebrow="integrations.included" title="integrations.instructions">
          {memoryStatus && <PartPill state={memoryStatus.status} />}
          {memoryStatus?.status === 'error' && <p className="hint">{t('integrations.claude.untold')}</p>}
          <ActionButton
            integrations={integrations}
            step={{
              actions: ['install-memory'],
              labelKey: 'integrations.updateInstructions',
              busyKey: 'integrations.busy.updatingInstructions',
            }}
            variant="secondary"
            icon={<SquarePlusIcon />}
          />
        </Section>
      </div>
      <CommandPaths {...props} of={['claude', 'node']} />
      <Preview title="integrations.mcpJsonPreview">
        <Json value={preview?.mcpJson} />
      </Preview>
    </>
  );
}

/**
 * States without a row here count as not installed, so a new state needs a row if it is to look
 * different.
 */
const parts: Record<string, [MessageKey, PillTone]> = {
  installed: ['integrations.part.installed', 'green'],
  needs_update: ['integrations.part.outdated', 'orange'],
  error: ['integrations.part.unreadable', 'red'],
};

function PartPill({ state }: { state: string }) {
  const { t } = useI18n();
  // The fallback is the normal path for a part that isn't set up: 'needs_setup' has no row and
  // gets the blue pill for missing.
  const [labelKey, tone] = parts[state] ?? ['integrations.part.missing', 'blue'];
  return <Pill tone={tone}>{t(labelKey)}</Pill>;
}
