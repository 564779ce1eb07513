import { chooseFiles, showMessage } from '../../../protocol/window-process';
import type { Dialogs, OpenDialog, SaveDialog } from '../platform';
import { nobodyChose, type WindowProcess } from './window-process';

export function createDialogs(gtk: WindowProcess, language: () => string): Dialogs {
  async function choose(
    action: 'open' | 'folder' | 'save',
    dialog: OpenDialog | SaveDialog,
  ): Promise<string[] | undefined> {
    const { title, parent, filters = [] } = dialog;
    const question = {
      action,
      title,
      multiple: 'multiple' in dialog && dialog.multiple === true,
      confirm: 'confirm' in dialog ? dialog.confirm : undefined,
      suggestedName: 'suggestedName' in dialog ? dialog.suggestedName : undefined,
      filters: filters.map(({ name, extensions }) => ({ name, extensions: [...extensions] })),
      parent: parent?.id,
    };
    return (await gtk.ask(chooseFiles, question).catch(nobodyChose)) ?? undefined;
  }

  return {
    async showMessage({ parent, buttons, cancelId = buttons.length - 1, ...box }) {
      const question = { ...box, language: language(), buttons: [...buttons], parent: parent?.id };
      return (await gtk.ask(showMessage, question).catch(nobodyChose)) ?? cancelId;
    },
    openFiles: dialog => choose(dialog.choose === 'folder' ? 'folder' : 'open', dialog),
    saveFile: async dialog => (await choose('save', dialog))?.[0],
  };
}
