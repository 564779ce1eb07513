/*
 * Lists the rules of a pet's schedule and lets the user switch, move, edit, delete and add them.
 * Each change builds a whole new array from the snapshot and hands it to onSave; the rows change
 * when the next snapshot comes. Deleting and resetting go through `lose`, which remembers the
 * earlier rules for the undo button, while other changes go through `change`, which forgets them.
 * At most one editor is open, either in place of its rule or after the list, and its draft lives
 * with the parent.
 */
import { Fragment, type ReactNode, type RefObject, useEffect, useRef } from 'react';
import type { OutfitScheduleRule, PetWardrobeSnapshot } from '../../../../protocol/wardrobe';
import { useI18n } from '../../app/i18n';
import { Button } from '../../kit/Button';
import { DownIcon, EditIcon, PlusIcon, RemoveIcon, UpIcon } from '../../kit/icons';
import { Pill } from '../../kit/Pill';
import { describeScheduleRule } from './describe-rule';
import { outfitIdsOf } from './outfits';
import { ScheduleRuleEditor } from './ScheduleRuleEditor';
import {
  keysOfRules,
  moveArrayItem,
  newScheduleRuleForm,
  type ScheduleRuleForm,
  scheduleRuleToForm,
  withRuleEnabled,
} from './schedule-form';

/** The rule that is being edited; the place after the last one stands for a new rule. */
export type Editing = { index: number; draft: ScheduleRuleForm };

/**
 * Checked just by the button that adds a rule: with 32 rules it is disabled, while the existing
 * ones can still be edited and moved.
 */
const mostRules = 32;

/** What rules a pet had before its user took some away; `null` for its creator's. Until the Control Center closes. */
const lostRules = new Map<string, OutfitScheduleRule[] | null>();

/**
 * Tells whether the remembered rules are already in force, in which case no undo is offered. For a
 * creator's schedule that means `null`, for a customized one the same JSON, so the order of rules
 * and of their properties counts. It also hides the button when a first deletion fails, as the
 * snapshot then still equals what was remembered.
 */
const areThere = (rules: OutfitScheduleRule[] | null, snapshot: PetWardrobeSnapshot): boolean =>
  snapshot.scheduleCustomized ? JSON.stringify(rules) === JSON.stringify(snapshot.schedule) : rules === null;

export function ScheduleList(props: {
  snapshot: PetWardrobeSnapshot;
  nameOf(outfit: string): string;
  saving: boolean;
  editing: Editing | undefined;
  setEditing(editing: Editing | undefined): void;
  /** `null` returns to the creator's schedule. Answers whether it worked. */
  onSave(schedule: OutfitScheduleRule[] | null): Promise<boolean>;
}) {
  const { snapshot, nameOf, saving, editing, setEditing, onSave } = props;
  const { t, locale } = useI18n();
  const { petId, schedule, scheduleCustomized, choice } = snapshot;
  // Undefined means that nothing was taken away, `null` that the creator's schedule was. The check
  // below must therefore compare with undefined and not test for truth.
  const earlierRules = lostRules.get(petId);
  // An outfit for good pauses the schedule.
  const activeRuleIndex = choice === 'auto' ? snapshot.activeRuleIndex : -1;
  // The editor refers to its rule by index. Moving or deleting rows while it is open would make
  // that index point to another rule.
  const isLocked = saving || editing !== undefined;
  const keys = keysOfRules(schedule);
  const list = useRef<HTMLOListElement>(null);
  // Gets the index alone, so that typing in the draft doesn't move the focus.
  useEditorFocus(list, editing?.index);

  // Once the rules are changed in another way, going back would undo that change too, so the
  // remembered ones are dropped.
  function change(changed: OutfitScheduleRule[]): Promise<boolean> {
    lostRules.delete(petId);
    return onSave(changed);
  }
  // With A, B and C of a customized schedule, deleting A remembers all three, and deleting B
  // leaves that as it is, so undo restores A, B and C. A reset overwrites it with the rules in
  // force at that moment. If the schedule was still the creator's, `null` is remembered, and an
  // empty schedule isn't remembered at all.
  function lose(left: OutfitScheduleRule[] | null): void {
    setEditing(undefined);
    // Whoever deletes one after the other gets all of them back.
    if (schedule.length > 0 && (left === null || !lostRules.has(petId)))
      lostRules.set(petId, scheduleCustomized ? schedule : null);
    onSave(left);
  }

  // Built once and placed either in the row with the same index or after the list. The two exclude
  // each other, as row indexes stay below schedule.length.
  const editor = editing && (
    <ScheduleRuleEditor
      draft={editing.draft}
      outfitIds={outfitIdsOf(snapshot)}
      outfitName={nameOf}
      saving={saving}
      onChange={draft => setEditing({ ...editing, draft })}
      onCancel={() => setEditing(undefined)}
      onSave={async rule => {
        // With three rules, index 1 replaces the second, while index 3 removes nothing and
        // appends. The editor closes after a successful save alone, so a failed one keeps the
        // draft.
        if (await change(schedule.toSpliced(editing.index, 1, rule))) setEditing(undefined);
      }}
    />
  );

  return (
    <>
      <div className="schedule-head">
        <h4>{t('pets.wardrobe.schedule')}</h4>
        <Pill tone={scheduleCustomized ? 'purple' : 'slate'}>
          {t(scheduleCustomized ? 'pets.wardrobe.customized' : 'pets.wardrobe.creatorSchedule')}
        </Pill>
        {scheduleCustomized && (
          <Button variant="secondary" size="compact" deletes disabled={saving} onClick={() => lose(null)}>
            {t('pets.wardrobe.resetSchedule')}
          </Button>
        )}
        {earlierRules !== undefined && !areThere(earlierRules, snapshot) && (
          <Button
            variant="secondary"
            size="compact"
            disabled={saving}
            onClick={() => {
              // Calls onSave directly, since `change` would drop the remembered rules before the
              // answer is known. Once they are in force, areThere hides the button.
              setEditing(undefined);
              onSave(earlierRules);
            }}
          >
            {t('pets.wardrobe.undoReset')}
          </Button>
        )}
      </div>
      {schedule.length === 0 && !editing && <p className="nothing">{t('pets.wardrobe.noRules')}</p>}
      <ol className="rules" ref={list}>
        {schedule.map((rule, index) => {
          // A rule without the property counts as switched on.
          const isOn = rule.enabled !== false;
          const replaced = (next: OutfitScheduleRule) => change(schedule.toSpliced(index, 1, next));
          const key = keys[index];
          const outfit = nameOf(rule.outfit);
          const words = describeScheduleRule(rule, locale, t);
          /** Several may be for one outfit. */
          const name = `${outfit}, ${words}`;
          // The row keeps its key while the editor stands in for it.
          if (editing?.index === index) return <li key={key}>{editor}</li>;
          return (
            <li key={key} className="rule" data-off={!isOn} data-active={index === activeRuleIndex}>
              <input
                type="checkbox"
                aria-label={`${t('pets.wardrobe.ruleEnabled')}: ${name}`}
                checked={isOn}
                disabled={isLocked}
                onChange={event => replaced(withRuleEnabled(rule, event.target.checked))}
              />
              <p className="rule-words">
                <b>{outfit}</b>
                <span>{words}</span>
              </p>
              {index === activeRuleIndex && <Pill tone="green">{t('pets.wardrobe.activeNow')}</Pill>}
              <WardrobeIconButton
                label={t('pets.wardrobe.moveUp')}
                of={name}
                disabled={isLocked || index === 0}
                onClick={() => change(moveArrayItem(schedule, index, -1))}
              >
                <UpIcon />
              </WardrobeIconButton>
              <WardrobeIconButton
                label={t('pets.wardrobe.moveDown')}
                of={name}
                disabled={isLocked || index === schedule.length - 1}
                onClick={() => change(moveArrayItem(schedule, index, 1))}
              >
                <DownIcon />
              </WardrobeIconButton>
              <WardrobeIconButton
                label={t('pets.wardrobe.editRule')}
                of={name}
                disabled={isLocked}
                onClick={() => setEditing({ index, draft: scheduleRuleToForm(rule) })}
              >
                <EditIcon />
              </WardrobeIconButton>
              <WardrobeIconButton
                label={t('pets.wardrobe.deleteRule')}
                of={name}
                disabled={isLocked}
                onClick={() => lose(schedule.toSpliced(index, 1))}
              >
                <RemoveIcon />
              </WardrobeIconButton>
            </li>
          );
        })}
      </ol>
      {editing?.index === schedule.length && <Fragment key="new">{editor}</Fragment>}
      <div className="schedule-end">
        {!editing && (
          <Button
            variant="secondary"
            size="compact"
            icon={<PlusIcon />}
            disabled={saving || schedule.length >= mostRules}
            onClick={() =>
              setEditing({
                index: schedule.length,
                draft: newScheduleRuleForm(snapshot.outfits[0]?.id ?? 'default'),
              })
            }
          >
            {t('pets.wardrobe.addRule')}
          </Button>
        )}
        <p className="nothing">{t('pets.wardrobe.footnote')}</p>
      </div>
    </>
  );
}

/** Leads into the editor when it opens, and back to the rule, or to the button that adds one, when it closes. */
function useEditorFocus(list: RefObject<HTMLElement | null>, index: number | undefined): void {
  // Runs when the index changes: the body on opening, the returned function on closing.
  useEffect(() => {
    // The parent of the list also contains the editor for a new rule and the button that adds one,
    // both of which lie outside the list.
    const wardrobe = list.current?.parentElement;
    if (index === undefined || !wardrobe) return;
    wardrobe.querySelector('.rule-editor')?.scrollIntoView({ block: 'nearest' });
    // The line above has already scrolled as far as needed, so focusing must not scroll again.
    wardrobe.querySelector<HTMLElement>('.rule-editor select')?.focus({ preventScroll: true });
    // nth-child counts from 1, so index 2 looks for the third row. querySelector takes the first
    // match in the document: the rule's checkbox if that row exists, otherwise the button at the
    // end, as after cancelling a new rule. React runs this after the DOM has changed, when the row
    // is back.
    return () =>
      wardrobe
        .querySelector<HTMLElement>(`.rules > :nth-child(${index + 1}) input, .schedule-end button`)
        ?.focus({ preventScroll: true });
  }, [list, index]);
}

/**
 * The spoken label adds the rule's name, since the same buttons recur in each row. The tooltip
 * shows the action alone.
 */
const WardrobeIconButton = (props: {
  label: string;
  of: string;
  disabled: boolean;
  onClick(): void;
  children: ReactNode;
}) => (
  <button
    type="button"
    className="icon-button"
    aria-label={`${props.label}: ${props.of}`}
    title={props.label}
    disabled={props.disabled}
    onClick={props.onClick}
  >
    {props.children}
  </button>
);
