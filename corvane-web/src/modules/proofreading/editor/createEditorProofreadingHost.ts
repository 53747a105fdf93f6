/*
 * Wires together an adapter that reads and replaces the editor's text, a bridge that queues editor
 * events, a runtime that holds the issues and a plugin that forwards undo snapshots. Events from
 * the page and the plugin enter through the bridge. Readers subscribe through the presentation
 * port, are told after replacements and, while there are issues, after input and scrolling, and
 * can then measure against the adapter's latest text blocks. The page listeners share one abort
 * signal, so one call removes them.
 */
import { bodySpecialClassNames } from 'corvane-core-sdk';
import { EditorProofreadingRuntimeReactiveModel } from '../runtime/EditorProofreadingRuntimeReactiveModel.ts';
import { createEditorProofreadingBridgePlugin } from './editorProofreadingBridgePlugin.ts';
import {
  readIssueRectsFromTextBlocks,
  readIssueTextGeometry,
  readTextRangeRects,
} from './issueGeometry.ts';
import { RoosterProofreadingEventBridge } from './RoosterProofreadingEventBridge.ts';
import { RoosterProofreadingTextAdapter } from './RoosterProofreadingTextAdapter.ts';
import type {
  CreateEditorProofreadingHost,
  EditorProofreadingPresentationPort,
  EditorProofreadingSnapshotConnection,
} from './types.ts';

/** Keys that the editor may handle without an input event. */
const editingKeys = new Set(['Enter', 'Backspace', 'Delete']);

/** Connects proofreading to a running editor. It ends with `dispose`. */
export const createEditorProofreadingHost: CreateEditorProofreadingHost = ({
  editor: { editor, root, addPlugin },
  checkers,
  initialEnabledCheckerIds,
}) => {
  const lifetime = new AbortController();
  const { signal } = lifetime;
  const readListeners = new Set<() => void>();
  // The plugin's callbacks look this up when they run, so a connection may come and go after the
  // plugin is in place.
  let autoCorrect: EditorProofreadingSnapshotConnection | undefined;
  // Zero means that no frame is booked.
  let measureFrame = 0;

  const notifyReaders = () => {
    // Iterates over a copy, so a listener may unsubscribe itself or add another without changing
    // this round.
    for (const listener of [...readListeners]) listener();
  };
  const adapter = new RoosterProofreadingTextAdapter(editor, root, bodySpecialClassNames.signature);
  const bridge = new RoosterProofreadingEventBridge(adapter, notifyReaders);
  const runtime = new EditorProofreadingRuntimeReactiveModel({
    checkers,
    initialEnabledCheckerIds,
    editorContext: bridge,
    applyAdapter: {
      replaceText(candidate) {
        const result = adapter.replaceText(candidate);
        notifyReaders();
        return result;
      },
      replaceTextPatches(patches) {
        const result = adapter.replaceTextPatches(patches);
        notifyReaders();
        return result;
      },
    },
  });
  // Views come and go; the issues stay as long as the editor.
  runtime.isDropFromCache = false;

  const plugin = createEditorProofreadingBridgePlugin();
  const removePlugin = addPlugin(plugin);
  const disconnect = plugin.connect({
    queueEditorEvent: (event) => bridge.queueEditorEvent(event),
    decorateUndoSnapshot: (state) => autoCorrect?.decorateUndoSnapshot(state),
    handleUndoSnapshotRestore: (state) => autoCorrect?.handleUndoSnapshotRestore(state),
  });

  /** Typing moves the words behind it, and with them their underlines. */
  const remeasureSoon = () => {
    if (runtime.value.issues.length === 0) return;
    measureFrame ||= requestAnimationFrame(() => {
      // Cleared before the listeners run, so a call they cause can book the next frame. Until
      // then, further keystrokes and scrolls share this one.
      measureFrame = 0;
      notifyReaders();
    });
  };
  const onInput = (event: Event) => {
    bridge.queueInputEvent(event);
    remeasureSoon();
  };
  root.addEventListener('input', onInput, { signal });
  // The measurements leave out what is far away.
  root.ownerDocument.addEventListener('scroll', remeasureSoon, {
    signal,
    capture: true,
    passive: true,
  });
  root.addEventListener('compositionstart', () => bridge.setComposing(true), { signal });
  for (const type of ['compositionend', 'blur']) {
    root.addEventListener(type, () => bridge.setComposing(false), { signal });
  }
  root.addEventListener(
    'keydown',
    ({ key, isComposing }) => {
      // During composition, Enter belongs to the input method and may just confirm a candidate.
      if (editingKeys.has(key) && !isComposing) bridge.scheduleParagraphSettledNotification();
    },
    { signal },
  );
  root.ownerDocument.addEventListener(
    'selectionchange',
    () => {
      // The event fires for the whole document, so a selection made while the editor lacks focus
      // is left out.
      if (editor.isDisposed() || !editor.hasFocus()) return;
      bridge.queueEditorEvent({ type: 'selectionChanged' });
    },
    { signal },
  );
  // Comes last, when the listeners and the plugin are in place.
  bridge.queueInitialRead();

  const presentationPort: EditorProofreadingPresentationPort = {
    getEditorRoot: () => (editor.isDisposed() ? undefined : root),
    readIssueRects: (issues, relativeContainer) =>
      readIssueRectsFromTextBlocks({
        issues,
        root,
        relativeContainer,
        textBlocks: adapter.latestTextBlocks,
      }),
    getIssueTextGeometry: (issue) =>
      readIssueTextGeometry({ root, textBlocks: adapter.latestTextBlocks, issue }),
    readTextRangeRects: (range) =>
      readTextRangeRects({ root, textBlocks: adapter.latestTextBlocks, range }),
    subscribeToTextReads(listener) {
      readListeners.add(listener);
      return () => {
        readListeners.delete(listener);
      };
    },
  };

  return {
    runtime,
    presentationPort,
    resolveLiveTextUnit(input) {
      const unit = adapter.resolveLiveTextUnit(input);
      const isWordComplete = /[^\p{L}\p{N}]$/u.test(input.inputText);
      // Reads at once only for a completed word in a text node that the adapter hasn't read: "the
      // " ends in a space and qualifies, "the" or an empty input doesn't. The returned index isn't
      // used here, only the reading matters.
      if (unit || !isWordComplete || adapter.hasRead(input.textNode)) return unit;
      // Who types quickly completes the first word of a paragraph before the next reading.
      bridge.getTextIndex();
      return adapter.resolveLiveTextUnit(input);
    },
    resolveRestoredLiveTextUnit(input) {
      bridge.getTextIndex();
      return adapter.resolveLiveTextUnit(input);
    },
    queueEditorEvent: (event) => bridge.queueEditorEvent(event),
    connectAutoCorrect(connection) {
      autoCorrect = connection;
      return () => {
        // A late cleanup of an earlier connection must not remove its successor.
        if (autoCorrect === connection) autoCorrect = undefined;
      };
    },
    dispose() {
      // Sources go first, so that they queue nothing new while the rest shuts down: listeners and
      // frame, then the plugin, then the runtime before the bridge it was given.
      lifetime.abort();
      cancelAnimationFrame(measureFrame);
      disconnect();
      removePlugin();
      runtime.deactivate();
      bridge.dispose();
      readListeners.clear();
    },
  };
};
