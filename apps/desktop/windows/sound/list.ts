/** Tells which microphones and speakers there are. */
import { devices, tell } from './devices';

tell({ devices });
