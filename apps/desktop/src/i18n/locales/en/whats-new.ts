/** The dialog after an update. Each release brings its own texts. */
export const whatsNew = {
  'whatsNew.eyebrow': "What's new",
  'whatsNew.closeAria': "Close what's new",
  'whatsNew.dismiss': 'Got it',
  'whatsNew.version': 'Version {version}',
  'whatsNew.showcaseLabel': 'Quillby waving hello',
  'whatsNew.chipsLabel': 'Outfit examples',
  'whatsNew.releaseNotes': 'Release notes',
  'whatsNew.v4_1_0.headline': 'Outfits & wardrobes',
  'whatsNew.v4_1_0.summary':
    'Pets can now change outfits on a schedule: pajamas at night, weekend looks, and seasonal & holiday outfits.',
  'whatsNew.v4_1_0.artAlt':
    'Quillby in its default look and five outfits: pajamas, weekend, Halloween, winter holidays, and summer',
  'whatsNew.v4_1_0.contextMenu.title': 'Right-click a pet → Outfit',
  'whatsNew.v4_1_0.contextMenu.body':
    'Pick an outfit to wear right now, or choose Automatic to follow the schedule.',
  'whatsNew.v4_1_0.wardrobe.title': 'Control Center → Pets → Wardrobe',
  'whatsNew.v4_1_0.wardrobe.body': 'Choose what your pet wears and edit when each outfit comes on.',
  'whatsNew.v4_1_0.chip.pajamas': 'Pajamas',
  'whatsNew.v4_1_0.chip.weekend': 'Weekend',
  'whatsNew.v4_1_0.chip.halloween': 'Halloween',
  'whatsNew.v4_1_0.chip.winterHolidays': 'Winter Holidays',
  'whatsNew.v4_1_0.chip.summer': 'Summer',
  'whatsNew.v4_1_0.cta.quillby': "Meet Quillby's wardrobe",
} as const;
