/** The pet's menu where its page draws it: a card of the bubbles' family, with the letters of the desktop's own menus. */

export const menuStyles = `
.burrowly-context-menu {
  position: fixed;
  z-index: 1000;
  box-sizing: border-box;
  padding: 5px;
  overflow: hidden auto;
  overscroll-behavior: contain;
  border-radius: 13px;
  background: #fff;
  color: #262b3d;
  color-scheme: light;
  font: 500 13px/18px system-ui, var(--text-fonts);
  text-rendering: geometricPrecision;
  /* A wider shadow would be cut off at the edges of the page. */
  box-shadow: 0 0 0 1px rgb(24 28 48 / 0.12), 0 1px 5px rgb(24 28 48 / 0.3);
  pointer-events: auto;
}
.burrowly-context-menu::-webkit-scrollbar { display: none; }
.burrowly-context-item {
  position: relative;
  display: block;
  box-sizing: border-box;
  width: 100%;
  min-height: 30px;
  margin: 0;
  padding: 6px 12px;
  border: 0;
  border-radius: 8px;
  background: none;
  color: inherit;
  font: inherit;
  text-align: start;
  white-space: pre-wrap;
  overflow-wrap: anywhere;
  list-style: none;
  outline: none;
}
.burrowly-context-item:hover { background: #e9f0ff; }
.burrowly-context-item:active { background: #d8e5ff; }
.burrowly-context-item:disabled { background: none; color: #8f96a8; }
/* Before the words. */
.burrowly-context-item span { display: inline-block; width: 12px; margin-left: -12px; color: #2f6fec; font-size: 10px; line-height: 0; -webkit-text-stroke: 0.7px; }
summary.burrowly-context-item { padding-right: 28px; }
summary.burrowly-context-item::after, .burrowly-context-menu [data-scroll]::after {
  content: "›";
  color: #596178;
  font: 600 19px/30px var(--text-fonts);
  transform-origin: 50% 55%;
}
summary.burrowly-context-item::after { position: absolute; top: 0; right: 12px; }
.burrowly-context-group[open] > summary::after { transform: rotate(90deg); }
.burrowly-context-group { scroll-margin: 24px; }
.burrowly-context-children { padding-left: 8px; }
.burrowly-context-separator { height: 1px; margin: 4px 7px; background: rgb(24 28 48 / 0.1); }
/* What scrolls while the pointer is over it. */
.burrowly-context-menu [data-scroll] {
  position: sticky;
  z-index: 1;
  display: none;
  height: 30px;
  background: linear-gradient(#fff 70%, transparent);
  text-align: center;
}
.burrowly-context-menu [data-scroll]::after { display: inline-block; font-size: 24px; line-height: 24px; transform: rotate(-90deg); }
.burrowly-context-menu [data-scroll="-1"] { top: -5px; margin-bottom: -30px; }
.burrowly-context-menu [data-scroll="1"] { bottom: -5px; margin-top: -30px; transform: scaleY(-1); }
.burrowly-context-menu.has-more-above [data-scroll="-1"], .burrowly-context-menu.has-more-below [data-scroll="1"] { display: block; }`;
