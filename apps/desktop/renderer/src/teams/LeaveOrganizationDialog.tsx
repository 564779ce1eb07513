/*
 * Asks for confirmation before this computer leaves its organization, and counts the team pets and
 * plugins that the snapshot lists. Cancelling goes to onClose and confirming to teams.leave, so
 * nothing here closes the dialog after leaving.
 */
import type { TeamsSnapshot } from '../../../protocol/teams';
import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { LeaveIcon } from '../kit/icons';
import { ModalDialog } from '../kit/ModalDialog';
import { Spliced } from './Spliced';
import type { Teams } from './use-teams';

/**
 * The dialog is open for as long as it is rendered, since isOpen is fixed. Whoever renders it has
 * to take it away when onClose is called.
 */
export function LeaveOrganizationDialog(props: { snapshot: TeamsSnapshot; teams: Teams; onClose(): void }) {
  const { t } = useI18n();
  const { snapshot, teams, onClose } = props;
  const { organizationName, organizationId, teamPets, teamPlugins } = snapshot;
  // Any running action counts, not just leaving. During a sync both buttons are locked, yet the
  // red one keeps its usual words, which change only for 'leave'.
  const isBusy = teams.running !== '';
  return (
    <ModalDialog
      isOpen
      role="alertdialog"
      titleId="leave-title"
      descriptionId="leave-text"
      isBusy={isBusy}
      onClose={onClose}
    >
      <div className="confirm team-leave">
        <h2 id="leave-title">{t('teams.leave.title')}</h2>
        <div id="leave-text">
          <p>
            <Spliced text={t('teams.leave.question', { organization: '\n' })}>
              <b>{organizationName || organizationId}</b>
            </Spliced>
          </p>
          <ul className="note note-red">
            <li>{t('teams.leave.goes', { pets: teamPets.length, plugins: teamPlugins.length })}</li>
            <li>{t('teams.leave.stays')}</li>
            <li>{t('teams.leave.return')}</li>
          </ul>
        </div>
        <footer>
          <Button variant="secondary" disabled={isBusy} onClick={onClose}>
            {t('common.cancel')}
          </Button>
          <Button variant="danger" icon={<LeaveIcon />} disabled={isBusy} onClick={teams.leave}>
            {t(teams.running === 'leave' ? 'teams.leave.leaving' : 'teams.leave.confirm')}
          </Button>
        </footer>
      </div>
    </ModalDialog>
  );
}
