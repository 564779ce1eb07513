/** What every command needs, and root has no part in. */
import { ensureNode } from './node.mjs';
import { ensureNpmPackages } from './setup.mjs';

ensureNode();
ensureNpmPackages();
