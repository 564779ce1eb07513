/** The Control Center's page: everything below here sees the host only through `controlCenterApi`. */
import './kit/styles';
import { createRoot } from 'react-dom/client';
import { ControlCenterRoot } from './app/ControlCenterRoot';

createRoot(document.getElementById('root') as HTMLElement).render(<ControlCenterRoot />);
