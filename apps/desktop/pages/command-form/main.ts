/** The bridge script of the window that asks for what a plugin's command needs. */
import {
  type CommandFormApi,
  commandFormCanceled,
  commandFormHeight,
  getCommandForm,
  submitCommandForm,
} from '../../protocol/command-form';
import { connectHost } from '../host';
import { publish } from '../publish';

const host = connectHost();

const requests: CommandFormApi & Record<string, (...args: never[]) => Promise<unknown>> = {
  getContent: () => host.request(getCommandForm),
  submit: values => host.request(submitCommandForm, values),
  cancel: async () => host.notify(commandFormCanceled),
  fit: async height => host.notify(commandFormHeight, height),
};

publish('burrowlyCommandForm', { requests, subscriptions: {} });
