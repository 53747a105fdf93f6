/*
 * Connects two editor events to the functions that show error and prompt notices, so a part of the
 * editor can ask for a notice by firing an event, without importing the layers.
 */
import { BaseObject } from '../../class/BaseObject.ts';
import { showErrorTitleTips, showPromptTitleTips } from '../../layers/titleTips.ts';
import type { Editor } from '../types.ts';

declare module '../../events/KitEvents.ts' {
  interface KitEvents {
    ShowErrorTips: unknown;
    ShowPromptTips: { text: string };
  }
}

/** Shows the notices that other parts of the editor ask for. */
export class EditorTips extends BaseObject {
  static override className = 'EditorTips';

  preparePlugin(editor: Editor): void {
    editor.on('ShowErrorTips', showErrorTitleTips);
    editor.on('ShowPromptTips', showPromptTitleTips);
  }
}
