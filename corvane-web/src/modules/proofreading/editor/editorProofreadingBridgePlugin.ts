/*
 * Turns editor events into calls on the one connected receiver, and drops them while none is
 * connected. A snapshot about to be stored goes out for decoration, a content change is queued
 * with a trigger derived from its source, and a selection change is queued without one.
 */
import { ChangeSource } from 'roosterjs-content-model-dom';
import type { ContentChangedEvent, EditorPlugin } from 'roosterjs-content-model-types';
import type { EditorProofreadingTrigger } from '../engine/types.ts';
import type { EditorProofreadingBridgeConnection } from './types.ts';

const formattingSources: readonly string[] = [
  ChangeSource.Format,
  ChangeSource.ImageResize,
  ChangeSource.ListChain,
  ChangeSource.SwitchToDarkMode,
  ChangeSource.SwitchToLightMode,
];

/** The editor handles some keys itself, and reports their codes. */
const enterKeyCode = 13;

export function getEditorProofreadingTriggerFromPluginEvent({
  source,
  data,
}: Pick<ContentChangedEvent, 'source' | 'data'>): EditorProofreadingTrigger {
  if (source === ChangeSource.Keyboard) {
    // Enter, which the editor reports as code 13, gives `paragraphBoundary`; another key code
    // gives `idle`.
    return data === enterKeyCode ? 'paragraphBoundary' : 'idle';
  }
  return formattingSources.includes(source) ? 'idle' : 'contentChanged';
}

/** Passes on what proofreading needs to know of the editor, to one receiver at a time. */
export function createEditorProofreadingBridgePlugin(): EditorPlugin & {
  connect(connection: EditorProofreadingBridgeConnection): () => void;
} {
  let current: EditorProofreadingBridgeConnection | undefined;
  return {
    getName: () => 'editorProofreadingBridgePlugin',
    initialize: () => undefined,
    dispose: () => undefined,
    onPluginEvent(event) {
      if (!current) return;
      if (event.eventType === 'beforeAddUndoSnapshot') {
        current.decorateUndoSnapshot(event.additionalState);
      } else if (event.eventType === 'contentChanged') {
        // The restored state goes out before the change is queued, so the receiver has it by the
        // time it handles `modelChanged`. A missing state becomes an empty object.
        if (event.source === ChangeSource.SetContent) {
          current.handleUndoSnapshotRestore(event.additionalState ?? {});
        }
        const trigger = getEditorProofreadingTriggerFromPluginEvent(event);
        current.queueEditorEvent({ type: 'modelChanged', trigger });
      } else if (event.eventType === 'selectionChanged') {
        current.queueEditorEvent({ type: 'selectionChanged' });
      }
    },
    connect(connection) {
      current = connection;
      return () => {
        // Without the comparison, a late disconnect of an older connection would cut off the one
        // that replaced it.
        if (current === connection) current = undefined;
      };
    },
  };
}
