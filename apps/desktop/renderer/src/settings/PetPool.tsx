/** The pets that stand in for agents' sessions, in the order in which they are taken. */
import { useState } from 'react';
import { controlCenterApi } from '../app/api';
import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { ToggleRow } from '../kit/rows';
import type { Settings } from './use-settings';

/**
 * Only the id goes into the saved order; displayName is there to be read by people.
 */
type Candidate = { id: string; displayName: string };

/**
 * Until the settings state has arrived, the pool counts as off and the editor gets empty lists.
 * Switching the pool off leaves the list visible but locks its buttons, so the order stays as it
 * was for the next time.
 */
export function PetPool({ settings }: { settings: Settings }) {
  const { t } = useI18n();
  const { state, isLocked } = settings;
  const isOn = state?.preferences.petPoolEnabled ?? false;
  // Takes the complete new order, not a change to it. What is shown moves only when the host's
  // answer replaces the state.
  const saveOrder = (ids: string[]) =>
    settings.run(t('settings.busy.saving'), async () => {
      settings.setState(await controlCenterApi.setPetPoolOrder(ids));
      return 'Saved';
    });
  return (
    <>
      <ToggleRow
        title={t('settings.petPool.label')}
        description={t('settings.petPool.description')}
        checked={isOn}
        disabled={isLocked}
        onChange={petPoolEnabled => settings.save({ petPoolEnabled }, t('settings.toast.petPoolSaved'))}
      />
      <PetPoolEditor
        order={state?.preferences.petPoolOrder ?? []}
        candidates={state?.petPoolCandidates ?? []}
        pinned={state?.preferences.pinnedPets ?? []}
        isOff={!isOn}
        disabled={isLocked || !isOn}
        onChangeOrder={saveOrder}
      />
    </>
  );
}

/**
 * Holds no copy of the order: each button works out a whole new array from the order prop and
 * hands it to onChangeOrder. The list changes once the parent passes the new order back.
 */
function PetPoolEditor(props: {
  order: readonly string[];
  candidates: readonly Candidate[];
  pinned: readonly string[];
  /**
   * Goes only into the data-off attribute; the controls go by disabled, which the parent also sets
   * while settings are locked.
   */
  isOff: boolean;
  disabled: boolean;
  onChangeOrder(ids: string[]): void;
}) {
  const { t } = useI18n();
  const { order, candidates, pinned, disabled, onChangeOrder } = props;
  // May be empty or name a pet that can no longer be added, so it is not used directly: next
  // settles what is really selected.
  const [chosen, setChosen] = useState('');
  // A pet that was removed since keeps its place, under its bare id.
  const nameOf = (id: string) => candidates.find(pet => pet.id === id)?.displayName ?? id;
  // Leaving out what is already in the order keeps ids unique there, and the list items use the id
  // as their key.
  const addable = candidates.filter(({ id }) => !order.includes(id));
  // With a, b and c installed and a in the pool, choosing c gives c. Once c is added, only b is
  // left and becomes next. When nothing is left it is undefined, and the add form gives way to a
  // notice.
  const next = addable.find(({ id }) => id === chosen) ?? addable[0];
  // Exchanges the pets at index at and at + 1 without touching the prop. For [a, b, c], moving c
  // up calls swap(1), which puts [c, b] in place of [b, c] and gives [a, c, b]. The buttons at
  // both ends are disabled, so at is never -1 or the last index.
  const swap = (at: number) => onChangeOrder(order.toSpliced(at, 2, ...order.slice(at, at + 2).reverse()));

  return (
    <div className="pool" data-off={props.isOff}>
      {order.length === 0 && <p className="nothing">No pets in the pool yet. Add one below.</p>}
      <ol className="quiet">
        {order.map((id, at) => (
          <li key={id}>
            <span className="pool-slot">Slot {at + 1}</span>
            <span className="pool-name">{nameOf(id)}</span>
            {pinned.includes(id) && <small>{t('settings.petPool.pinned')}</small>}
            <button
              type="button"
              className="icon-button"
              aria-label={`Move up: ${nameOf(id)}`}
              disabled={disabled || at === 0}
              onClick={() => swap(at - 1)}
            >
              ↑
            </button>
            <button
              type="button"
              className="icon-button"
              aria-label={`Move down: ${nameOf(id)}`}
              disabled={disabled || at === order.length - 1}
              onClick={() => swap(at)}
            >
              ↓
            </button>
            <Button
              variant="danger"
              size="compact"
              ariaLabel={`Remove from pool: ${nameOf(id)}`}
              disabled={disabled}
              onClick={() => onChangeOrder(order.toSpliced(at, 1))}
            >
              Remove
            </Button>
          </li>
        ))}
      </ol>
      {candidates.length === 0 && (
        <p className="nothing">
          No additional pets installed. Install pets from the catalog to add them here. Your default pet and
          the built-in one can't be in the pool.
        </p>
      )}
      {candidates.length > 0 && !next && (
        <p className="nothing">All installed pets are already in the pool.</p>
      )}
      {next && (
        <div className="pool-add">
          <select
            // As in every list whose options change.
            key={addable.length}
            aria-label="Add to pool"
            value={next.id}
            disabled={disabled}
            onChange={event => setChosen(event.target.value)}
          >
            {addable.map(({ id, displayName }) => (
              <option key={id} value={id}>
                {displayName}
              </option>
            ))}
          </select>
          <Button
            variant="secondary"
            size="compact"
            disabled={disabled}
            onClick={() => {
              // Falls back to the first pet still addable. The next line is unaffected, because
              // next belongs to the render in which the button was clicked.
              setChosen('');
              onChangeOrder([...order, next.id]);
            }}
          >
            Add to pool
          </Button>
        </div>
      )}
    </div>
  );
}
