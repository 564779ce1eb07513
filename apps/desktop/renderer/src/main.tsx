/** The Control Center's page: everything below here sees the host only through `controlCenterApi`. */
import './kit/styles';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { ControlCenterRoot } from './app/ControlCenterRoot';
import { keepFocusInSight } from './kit/focus-in-sight';
import { keepFocus } from './kit/focus-kept';
import { ignoreSecondClicksElsewhere } from './kit/second-click';

// The first text would wait for its font, and have the system look for others meanwhile.
for (const font of document.fonts) void font.load();

ignoreSecondClicksElsewhere();
keepFocus();
keepFocusInSight();

const root = createRoot(document.getElementById('root') as HTMLElement);
// The questions to the host would else begin after the first, still empty, picture.
flushSync(() => root.render(<ControlCenterRoot />));
