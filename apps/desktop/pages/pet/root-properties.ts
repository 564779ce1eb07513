/**
 * Custom properties of the root, which all elements inherit. The engine keeps the styles that each of their values has brought,
 * even one that has been there before, until a stylesheet changes: with a long conversation, 200 KB a time. So now and then one does.
 */
const mostKept = 40;
let changes = 0;

export function setRootProperty(name: string, value: string | null): void {
  const { style } = document.documentElement;
  if (style.getPropertyValue(name) === (value ?? '')) return;
  style.setProperty(name, value);
  if (++changes % mostKept === 0) forgetStyles();
}

/** Not in the sheet with the fonts, which would load anew. */
function forgetStyles(): void {
  const { sheet } = document.querySelector('#look') as HTMLStyleElement;
  sheet?.deleteRule(sheet.insertRule(':not(*) {}'));
}
