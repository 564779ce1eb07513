/** What stands above the pet glides with it. A bubble that makes room still points at its pet. */
export const givingWayStyles = `
.stage { transition: padding-bottom 400ms var(--ease-out); }
.stage > .bubble:not(.is-pinned) { translate: var(--aside, 0px) calc(-1 * var(--up, 0px)); transition: translate 180ms var(--ease-out); }
.burrowly-pet-buttons { translate: var(--aside, 0px) calc(-1 * var(--up, 0px)); }
.stage > .bubble:not(.is-pinned)::before { left: clamp(14px, calc(64% - 6px - var(--aside, 0px)), calc(100% - 26px)); }
/* Held up like a sign. It would glide over the pet's face. */
.stage > .bubble.is-before-pet { transition: none; }
.stage > .bubble.is-before-pet::before { content: none; }`;
