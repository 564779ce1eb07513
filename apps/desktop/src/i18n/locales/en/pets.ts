/** The Pets screen: gallery, pet detail, wardrobe. */

export const petGallery = {
  'pets.filter.all': 'All',
  'pets.filter.installed': 'Installed',
  'pets.filter.featured': 'Featured',
  'pets.filter.originals': 'Originals',
  'pets.filter.codex': 'Codex',
  'pets.search.placeholder': 'Search pets...',
  'pets.import': 'Import pet',
  'pets.gallery': 'Web Gallery',
  'pets.forgelet.eyebrow': 'Forgelet',
  'pets.forgelet.title': 'Make your own pet',
  'pets.forgelet.titleNoResults': "Can't find it? Make it",
  'pets.forgelet.body': 'Describe a pet or upload a photo. Forgelet draws every animation, ready to install.',
  'pets.forgelet.action': 'Open Forgelet',
  'pets.forgelet.artAlt': 'A cat photo hatching from an egg into a pixel-art pet',
} as const;

/**
 * The `pets.action.` texts are short labels that don't say which pet they mean. Their `pets.aria.`
 * counterparts carry `{name}`, so with the name "Fox" the label "Install" is matched by "Install
 * Fox", and a list of cards stays distinguishable when read aloud. `pets.badge.default` and
 * `pets.action.default` read the same in English but are separate keys, one for a state and one
 * for an action, so a translation can word them differently.
 */
export const petCards = {
  'pets.badge.default': 'Default',
  'pets.badge.original': 'Original',
  'pets.badge.featured': 'Featured',
  'pets.badge.installed': 'Installed',
  'pets.badge.codex': 'Codex',
  'pets.badge.broken': 'Broken',
  'pets.badge.ready': 'Ready',
  'pets.badge.originals': 'Originals',

  'pets.action.viewPet': 'View pet',
  'pets.action.install': 'Install',
  'pets.action.import': 'Import',
  'pets.action.default': 'Default',
  'pets.action.remove': 'Remove',
  'pets.action.refresh': 'Refresh',

  'pets.aria.view': 'View {name}',
  'pets.aria.install': 'Install {name}',
  'pets.aria.import': 'Import {name} from Codex',
  'pets.aria.setDefault': 'Set {name} as default',
  'pets.aria.remove': 'Remove {name}',

  'pets.busy.installing': 'Installing',
  'pets.busy.importing': 'Importing',
  'pets.busy.settingDefault': 'Setting default',
  'pets.busy.removing': 'Removing',
  'pets.busy.loadingPage': 'Loading page',
} as const;

/**
 * The page text starts with a space and a dot because it continues the count: 48 pets on page 2 of
 * 4 give "Pets: 48 · Page 2 of 4". Trimming that leading space would glue the two together.
 * Putting the number after the noun also avoids a plural rule, since a count of 1 reads "Pets: 1".
 */
export const petPager = {
  'pets.pager.prev': 'Prev',
  'pets.pager.next': 'Next',
  'pets.pager.count': 'Pets: {count}',
  'pets.pager.page': ' · Page {page} of {pageCount}',
} as const;

/**
 * More `pets.detail.` keys, `needsUpdate` and `refresh`, stand at the end of `petWardrobe`. That
 * group is spread after this one in the catalog, so repeating either key here would have no
 * effect.
 */
export const petDetail = {
  'pets.detail.ariaLabel': '{name} pet details',
  'pets.detail.closeAria': 'Close pet details',
  'pets.detail.eyebrow': 'Pet detail',
  'pets.detail.previewAnimations': 'Preview Animations',
  'pets.detail.installPet': 'Install Pet',
  'pets.detail.importCodexPet': 'Import Codex Pet',
  'pets.detail.setDefaultPet': 'Set Default Pet',
  'pets.detail.remove': 'Remove',
  'pets.detail.preview.idle': 'Idle',
  'pets.detail.preview.thinking': 'Thinking',
  'pets.detail.preview.happy': 'Happy',
  'pets.detail.preview.wave': 'Wave',
} as const;

/**
 * Several texts state rules of the schedule and must stay true to it. The footnote says that the
 * first matching rule wins, which is why the order matters and rules can be moved: with a weekend
 * rule above a night rule, Saturday night gets the weekend outfit. An outfit picked by hand pauses
 * the schedule until the user follows it again. The errors name what a rule needs: at least one
 * condition, at least one day if it goes by days, and different start and end times, so 22:00 to
 * 22:00 is refused.
 */
export const petWardrobe = {
  'pets.wardrobe.eyebrow': 'Wardrobe',
  'pets.wardrobe.title': 'Outfits',
  'pets.wardrobe.nowWearing': 'Wearing {outfit}',
  'pets.wardrobe.defaultOutfit': 'Default',
  'pets.wardrobe.alwaysWearLabel': 'Choose an outfit to always wear',
  'pets.wardrobe.alwaysWearHint': 'Always wear {outfit}',
  'pets.wardrobe.followScheduleHint': 'Click again to follow the schedule',
  'pets.wardrobe.always': 'Always',
  'pets.wardrobe.wearing': 'Now',
  'pets.wardrobe.followingSchedule':
    "Following the schedule. Right now that's {outfit}. Pick an outfit above to keep it on.",
  'pets.wardrobe.alwaysWearing': 'Always wearing {outfit}. The schedule is paused.',
  'pets.wardrobe.followSchedule': 'Follow schedule',
  'pets.wardrobe.schedule': 'Schedule',
  'pets.wardrobe.creatorSchedule': 'From the pet',
  'pets.wardrobe.customized': 'Customized',
  'pets.wardrobe.resetSchedule': "Reset to pet's schedule",
  'pets.wardrobe.noRules': 'No rules yet. The pet wears its default outfit unless you pick one.',
  'pets.wardrobe.ruleEnabled': 'Rule enabled',
  'pets.wardrobe.activeNow': 'Active now',
  'pets.wardrobe.moveUp': 'Move up',
  'pets.wardrobe.moveDown': 'Move down',
  'pets.wardrobe.editRule': 'Edit rule',
  'pets.wardrobe.deleteRule': 'Delete rule',
  'pets.wardrobe.addRule': 'Add rule',
  'pets.wardrobe.footnote': "The first matching rule wins. Times use this computer's clock.",
  'pets.wardrobe.wear': 'Wear',
  'pets.wardrobe.from': 'From',
  'pets.wardrobe.to': 'To',
  'pets.wardrobe.saveRule': 'Save rule',
  'pets.wardrobe.offer': 'This pet has outfits. Get them to dress it up for nights, weekends, and holidays.',
  'pets.wardrobe.getOutfits': 'Get outfits',
  'pets.wardrobe.gettingOutfits': 'Getting outfits…',
  'pets.wardrobe.updateOutfits': 'Update outfits',
  'pets.wardrobe.condition.time': 'Time of day',
  'pets.wardrobe.condition.days': 'Days of the week',
  'pets.wardrobe.condition.dates': 'Dates every year',
  'pets.wardrobe.error.noCondition': 'Turn on at least one condition.',
  'pets.wardrobe.error.time': 'Start and end times must differ.',
  'pets.wardrobe.error.days': 'Pick at least one day.',
  'pets.wardrobe.days.everyDay': 'Every day',
  'pets.wardrobe.days.weekdays': 'Weekdays',
  'pets.wardrobe.days.weekends': 'Weekends',

  'pets.badge.needsUpdate': 'Needs Burrowly {version}',
  'pets.detail.needsUpdate': 'Needs Burrowly {version}. Update to install',
  'pets.detail.refresh': 'Refresh',
} as const;

/**
 * Each case has its own full sentence, with nothing to fill in. The two Codex variants depend on
 * whether the pet is installed: `installedCodex` is for one that is installed and also found in
 * the Codex folder, `availableCodex` for one that can still be imported. `installedCodex` repeats
 * the text of `installed` and adds the folder, so both need the same edit.
 */
export const petStatus = {
  'pets.status.broken': 'This installed pet is broken and cannot be selected as default.',
  'pets.status.defaultProtected': 'Default built-in pet. Protected from removal.',
  'pets.status.default': 'Default pet.',
  'pets.status.installedCodex':
    'Installed and ready to become your default pet. Also found in ~/.codex/pets.',
  'pets.status.installed': 'Installed and ready to become your default pet.',
  'pets.status.availableCodex': 'Available to import from ~/.codex/pets.',
  'pets.status.availableCatalog': 'Available to install from the catalog.',
} as const;

/**
 * `{state}` goes in exactly as the caller passes it, including its case: name "Fox" and state
 * "Idle" give "Fox Idle preview".
 */
export const petPictures = {
  'pets.spriteLabel.thumbnail': '{name} thumbnail',
  'pets.spriteLabel.thumb': '{name} thumb',
  'pets.spriteLabel.animatedPreview': '{name} animated preview',
  'pets.spriteLabel.statePreview': '{name} {state} preview',
} as const;
