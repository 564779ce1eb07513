import { growing } from './growing';

/** A plugin's lasting bubble under the pet. */
export const pinnedBubbleStyles = growing(`
.bubble.is-pinned {
  position: absolute;
  left: 50%;
  bottom: 6px;
  --text-size: var(--hud-text-size);
  width: min(188px, (var(--stage-width) - 16px) / var(--hud-scale));
  min-width: 0;
  max-width: none;
  max-height: none;
  margin: 0;
  align-items: center;
  padding: 8px 10px;
  transform: translateX(-50%) scale(var(--hud-scale));
  transform-origin: 50% 100%;
  /* No lower than the window. */
  box-shadow: 0 0 0 1px rgb(24 28 48 / 0.09), 0 1px 4px rgb(24 28 48 / 0.28);
}
/* Only the end of its own animation takes a bubble that leaves off the page. */
.bubble.is-pinned:not(.is-leaving) { animation: pinned-enter 200ms var(--ease-out); }
@keyframes pinned-enter {
  from { opacity: 0; transform: translateX(-50%) translateY(4px) scale(calc(var(--hud-scale) * 0.96)); }
}
.bubble.is-pinned .bubble-body { width: auto; max-width: 100%; }
.bubble.is-pinned > .bubble-source { margin-bottom: -3px; font-size: 9px; line-height: 11px; }
.bubble.is-pinned .bubble-text {
  font: 700 10px/13px ui-monospace, "DejaVu Sans Mono", monospace;
  text-wrap: wrap;
  white-space: pre-wrap;
}
.bubble.is-pinned .bubble-actions { justify-content: center; gap: 4px; margin-top: -1px; }
.bubble.is-pinned .bubble-action { flex: 0 1 auto; padding: 3px 8px; font-size: 10px; line-height: 13px; transition: background-color 150ms ease; }

.bubble-hud { display: grid; grid-template-columns: 1fr 1fr; gap: 6px 8px; width: 100%; }
.bubble-hud.items-1 { grid-template-columns: 1fr; }
.bubble-hud.items-3 .bubble-hud-item:last-child { grid-column: 1 / -1; }
.bubble-hud-item { display: flex; align-items: center; gap: 6px; min-width: 0; }
.bubble-hud-item-icon { flex: none; width: 12px; height: 12px; font: 11px/12px var(--glyph-fonts); text-align: center; contain: paint; }
.bubble-hud-item-icon :is(svg, img) { display: block; width: 12px; height: 12px; }
.bubble-hud-item-content { flex: 1; min-width: 0; }
.bubble-hud-item-meta { display: flex; }
.bubble-hud-item-label {
  overflow: hidden;
  color: var(--bubble-soft-ink);
  font-size: 10.5px;
  line-height: 14px;
  white-space: nowrap;
  text-overflow: ellipsis;
}
.bubble-hud-item-bar { height: 4px; overflow: hidden; border-radius: 4px; background: rgb(24 28 48 / 0.12); }
.bubble-hud-item-fill { width: 0; height: 100%; border-radius: inherit; transition: width 200ms ease; }
.tone-amber { background: #d97706; }
.tone-blue { background: #2563eb; }
.tone-green { background: #16a34a; }
.tone-pink { background: #db2777; }
.tone-slate { background: #475569; }
.tone-red { background: #dc2626; }`);
