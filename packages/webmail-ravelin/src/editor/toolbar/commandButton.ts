import { commonButton } from '../../templates/editorChrome.ts';
import type { Editor, ToolbarButtonConfig } from '../types.ts';
import type { ToolbarButton } from './ToolbarButtonMix.ts';

interface CommandButtonSettings {
  /** Of the button and, in lower case, of its command. */
  name: string;
  iconCls: string;
  titleKey: string;
}

/** A toolbar button that runs the command of its name, and shows its state. */
export function commandButton(
  editor: Editor,
  { name, iconCls, titleKey }: CommandButtonSettings,
): ToolbarButtonConfig {
  return {
    name,
    cfg_component_html: commonButton({ name, iconCls, titleKey }),
    cfg_component_args: {
      onClick: () => void editor.execCommand(name),
      onNodeChange(this: ToolbarButton) {
        followCommand(this, editor, name);
      },
    },
  };
}

/** Brings a button to the state of a command. */
export function followCommand(button: ToolbarButton, editor: Editor, command: string): void {
  const state = editor.queryCommandState(command);
  button.setDisabled(state === -1);
  button.setActive(state === 1);
}
