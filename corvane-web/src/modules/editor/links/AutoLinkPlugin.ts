import { AutoFormatPlugin } from 'roosterjs-content-model-plugins';
import type { IEditor, PluginEvent } from 'roosterjs-content-model-types';
import { isText } from '../core/nodeTypes.ts';

/** Every URL that the core recognises has one of these. */
const urlSign = /[.:\\]/;

/** Whether the last word before the caret, or before the space behind it, may be a URL. */
function mayFollowUrl(editor: IEditor): boolean {
  const selection = editor.getDOMSelection();
  if (selection?.type !== 'range') return true;
  const { startContainer, startOffset } = selection.range;
  if (!isText(startContainer)) return true;
  const text = startContainer.data.slice(0, startOffset).trimEnd();
  const wordStart = text.lastIndexOf(' ');
  // The first word may begin in the text before.
  return wordStart < 0 || urlSign.test(text.slice(wordStart));
}

/**
 * Makes links of typed URLs. For that, the core searches the whole body for the caret with each space,
 * several times: here, only behind a word that may be a URL.
 */
export class AutoLinkPlugin extends AutoFormatPlugin {
  #editor: IEditor | undefined;

  constructor() {
    // What is left out of these two counts as switched on in some places.
    super({ autoLink: true, autoUnlink: false, autoBullet: false, autoNumbering: false });
  }

  override initialize(editor: IEditor): void {
    super.initialize(editor);
    this.#editor = editor;
  }

  override willHandleEventExclusively(event: PluginEvent): boolean {
    return this.#isConcerned(event) && super.willHandleEventExclusively(event);
  }

  override onPluginEvent(event: PluginEvent): void {
    if (this.#isConcerned(event)) super.onPluginEvent(event);
  }

  #isConcerned({ eventType }: PluginEvent): boolean {
    return eventType !== 'input' || (this.#editor !== undefined && mayFollowUrl(this.#editor));
  }
}
