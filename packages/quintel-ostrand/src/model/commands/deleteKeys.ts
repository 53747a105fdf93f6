/*
 * Binds the delete keys to a direction, a count of one and a unit.
 */
import type { EditorController } from '../EditorController.ts';
import { createDeleteBoundry } from './createDeleteBoundry.ts';

/**
 * These two also take other counts, or a function that measures how far to delete, such as to the
 * line start.
 */
export const deleteBackward = createDeleteBoundry('backward');
export const deleteForward = createDeleteBoundry('forward');

export function deleteCharBackward(controller: EditorController) {
  return deleteBackward(controller, 1, 'offset');
}

export function deleteCharForward(controller: EditorController) {
  return deleteForward(controller, 1, 'offset');
}

export function deleteWordBackward(controller: EditorController) {
  return deleteBackward(controller, 1, 'word');
}

export function deleteWordForward(controller: EditorController) {
  return deleteForward(controller, 1, 'word');
}
