/*
 * Connects to the host and starts the pet page on that connection.
 */
import { connectHost } from '../host';
import { startPetPage } from './page';

startPetPage(connectHost());
