import type { PluginConfig } from '../../../protocol/plugins';
import type { LogLevel } from '../../log';
import type { PluginStateRecord } from '../state';
import type { PluginDiagnosticFields } from './diagnostics';
import type { InterruptedSchedules } from './recovery';

/** One start of a plugin. */
export interface Activation {
  record: PluginStateRecord;
  /** Its settings in force. */
  config: PluginConfig;
  /** What it still had to do when it last failed. */
  interrupted: InterruptedSchedules;
  signal: AbortSignal;
  tell(level: LogLevel, message: string, fields?: PluginDiagnosticFields): void;
}
