/** What stands above the pet glides with it. A bubble that makes room still points at its pet. */
export const givingWayStyles = `
.stage { transition: padding-bottom 400ms var(--ease-out); }
.stage > .bubble:not(.is-pinned) { translate: var(--aside, 0px) calc(-1 * var(--up, 0px)); transition: translate 180ms var(--ease-out); }
.burrowly-pet-buttons { translate: var(--aside, 0px) calc(-1 * var(--up, 0px)); }
.stage > .bubble:not(.is-pinned)::before { left: clamp(14px, calc(64% - 6px - var(--aside, 0px)), calc(100% - 26px)); }
/* Beside the pet, whatever its size. It would glide over the pet's face. */
.stage > .bubble:is(.is-left, .is-right) { transition: none; border-radius: 16px; }
.stage > .bubble.is-left { translate: calc(-50% - var(--distance)) calc(100% + var(--below)); }
.stage > .bubble.is-right { translate: calc(50% + var(--distance)) calc(100% + var(--below)); }
.stage > .bubble:is(.is-left, .is-right)::before { top: min(50% - 6px, 22px); bottom: auto; }
.stage > .bubble.is-left::before { left: calc(100% - 7px); transform: rotate(-45deg); }
.stage > .bubble.is-right::before { left: -5px; transform: rotate(135deg); }`;
