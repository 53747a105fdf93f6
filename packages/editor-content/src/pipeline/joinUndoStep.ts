import type { IEditor } from 'roosterjs-content-model-types';

/**
 * Makes a change that took no snapshot a part of the latest undo step, which ends with the body as it is now. As a step
 * of its own, it would be the first to be undone.
 */
export function joinUndoStep(editor: IEditor): void {
  const snapshots = editor.getSnapshotsManager();
  // What is being typed becomes a step that has the change, too. After an undo, a snapshot would end the redo steps.
  if (snapshots.hasNewContent || snapshots.canMove(1) || !snapshots.canMove(-1)) return;
  snapshots.move(-1);
  editor.takeSnapshot();
}
