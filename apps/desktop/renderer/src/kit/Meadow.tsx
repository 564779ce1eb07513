/** The hill that pets live in: day in the light theme, night in the dark one. Purely decorative. */
import './meadow.css';

/**
 * Both skies are always in the markup, and the stylesheet has to tell which is seen. Later shapes
 * cover earlier ones, so the hills come after the skies and the door after its frame. `slice`
 * fills the box and crops the rest, and `xMaxYMax` keeps the lower right corner: a box of 550 by
 * 220 shows x from 550 to 1100, with the door at 682 still in it. The arc of the glow has the
 * door's radius of 20.5 and follows its lower edge, so the two have to be moved or resized
 * together.
 */
export const Meadow = () => (
  <svg className="meadow" viewBox="0 0 1100 220" preserveAspectRatio="xMaxYMax slice" aria-hidden="true">
    <g className="meadow-night">
      <circle cx="420" cy="84" r="1.2" />
      <circle cx="476" cy="36" r="1.6" />
      <circle cx="548" cy="70" r="1.1" />
      <circle cx="592" cy="22" r="1.4" />
      <circle cx="716" cy="50" r="1.1" />
      <circle cx="768" cy="24" r="1.6" />
      <circle cx="1002" cy="28" r="1.5" />
      <circle cx="1052" cy="74" r="1.1" />
      <path d="M655 30a20 20 0 1 0 17 31 16 16 0 0 1-17-31z" />
    </g>
    <g className="meadow-day">
      <circle className="sun" cx="655" cy="50" r="19" />
      <path className="cloud-by-words" d="M488 78c0-9 8-15 16-13 3-9 17-11 22-2 10-2 17 5 17 15z" />
      <path d="M968 58c0-8 7-13 14-11 4-12 22-13 27-1 11-2 19 4 19 12z" />
    </g>
    <path className="hill-far" d="M330 220c70-66 176-98 280-90 70 6 116 30 190 28 90-3 170-44 300-34v96z" />
    <path
      className="hill-near"
      d="M500 220c26-14 62-30 102-38 14-42 46-64 84-64s66 20 82 52c90-6 210-6 332 8v42z"
    />
    <path className="path" d="M676 193c14 10 70 14 128 27H640c2-8 12-20 18-27z" />
    <circle className="door-frame" cx="682" cy="172" r="27" />
    <circle className="door" cx="682" cy="172" r="20.5" />
    <path className="door-glow" d="M666 185a20.5 20.5 0 0 0 32 0c-4-9-10-13-16-13s-12 4-16 13z" />
    <g className="tufts">
      <path d="M610 190l-3-8M612 190v-10M614 190l4-7" />
      <path d="M736 162l-3-7M738 162l1-9M740 162l4-6" />
      <path d="M980 196l-3-8M982 196v-10M984 196l4-7" />
      <path d="M1060 184l-3-7M1062 184v-9M1064 184l4-6" />
    </g>
    <g className="flowers">
      <circle cx="584" cy="200" r="2.6" />
      <circle cx="742" cy="190" r="2.3" />
      <circle cx="1008" cy="204" r="2.6" />
      <circle cx="1036" cy="194" r="2.2" />
    </g>
  </svg>
);
