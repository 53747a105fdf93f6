import {
  isEditorProofreadingSentenceBoundaryInputText,
  isEditorProofreadingWordBoundaryInputText,
} from './characters.ts';
import type { EditorProofreadingTrigger } from './types.ts';

/** What an event of the editing surface says about an input; only text input has these fields. */
export interface EditorProofreadingInputNotice {
  readonly type: string;
  readonly inputType?: unknown;
  readonly isComposing?: boolean;
  readonly data?: string | null;
}

const triggerByInputType: ReadonlyMap<string, EditorProofreadingTrigger> = new Map([
  ['historyUndo', 'contentChanged'],
  ['historyRedo', 'contentChanged'],
  ['insertFromPaste', 'contentChanged'],
  ['insertFromPasteAsQuotation', 'contentChanged'],
  ['insertFromDrop', 'contentChanged'],
  ['insertParagraph', 'paragraphBoundary'],
  ['insertLineBreak', 'paragraphBoundary'],
]);

export function getEditorProofreadingTriggerFromInputEvent({
  inputType,
  isComposing,
  data,
}: EditorProofreadingInputNotice): EditorProofreadingTrigger {
  if (typeof inputType !== 'string' || isComposing) return 'idle';
  const trigger = triggerByInputType.get(inputType);
  if (trigger) return trigger;
  if (inputType.startsWith('insertFrom')) return 'sentenceBoundary';
  if (!data) return 'idle';
  if (isEditorProofreadingSentenceBoundaryInputText(data)) return 'sentenceBoundary';
  return isEditorProofreadingWordBoundaryInputText(data) ? 'wordBoundary' : 'idle';
}
