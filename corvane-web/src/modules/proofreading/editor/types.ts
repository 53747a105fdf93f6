import type { ReactiveModel } from 'corvane-utils';
import type { EditorInstance, TypedText } from '#web/service/bodyEditor/index.ts';
import type {
  EditorProofreadingChecker,
  EditorProofreadingRange,
  EditorProofreadingTrigger,
} from '../engine/types.ts';
import type {
  EditorProofreadingDiagnosticState,
  EditorProofreadingIssue,
  EditorProofreadingSnapshotRequest,
} from '../runtime/types.ts';

export interface EditorProofreadingRect {
  readonly top: number;
  readonly left: number;
  readonly width: number;
  readonly height: number;
}

/** Where one issue is underlined, relative to the overlay's container. */
export interface EditorProofreadingIssueRects {
  readonly issueId: string;
  readonly rects: readonly EditorProofreadingRect[];
}

export interface EditorProofreadingTextRange extends EditorProofreadingRange {
  readonly blockId: string;
  readonly blockHash: string;
}

/** A range with its rectangles in viewport coordinates. */
export interface EditorProofreadingMeasuredRange {
  readonly range: EditorProofreadingTextRange;
  readonly rects: readonly EditorProofreadingRect[];
}

export interface EditorProofreadingIssueTextGeometry {
  readonly words: readonly EditorProofreadingMeasuredRange[];
  readonly fragments: readonly EditorProofreadingMeasuredRange[];
}

/** Where the input of the user stands in the page. The offsets are those of the node's text. */
export type EditorProofreadingLiveTextInput = TypedText;

/** The text node that the user is typing into, with its text as checks see it. */
export interface EditorProofreadingLiveTextUnit {
  readonly text: string;
  /** The paragraph's text in front of the node, such as a bold word. */
  readonly textBeforeNode: string;
  readonly textBeforeInput: string;
  readonly textAfterInput: string;
  readonly continuesSentence: boolean;
  readonly inputRange: EditorProofreadingRange;
  /** Returns nothing once the node has changed. */
  resolveRange(range: EditorProofreadingRange): Range | undefined;
}

export type EditorProofreadingEditorEvent =
  | { readonly type: 'modelChanged'; readonly trigger: EditorProofreadingTrigger }
  | { readonly type: 'selectionChanged' };

/** What an undo snapshot carries besides the content. Features add their own members. */
export type EditorProofreadingSnapshotState = Record<string, string>;

/** What auto-correct is told by the editor. */
export interface EditorProofreadingSnapshotConnection {
  /** Synchronous: the record becomes a part of the snapshot being taken. */
  decorateUndoSnapshot(additionalState: EditorProofreadingSnapshotState): void;
  /** The editor shows the snapshot's content already. */
  handleUndoSnapshotRestore(additionalState: EditorProofreadingSnapshotState): void;
}

export interface EditorProofreadingBridgeConnection extends EditorProofreadingSnapshotConnection {
  queueEditorEvent(event: EditorProofreadingEditorEvent): void;
}

/** What the presentation of issues reads from the editor. */
export interface EditorProofreadingPresentationPort {
  getEditorRoot(): HTMLElement | undefined;
  /** Measures all issues at once; an issue whose text has changed has no rectangles. */
  readIssueRects(
    issues: readonly EditorProofreadingIssue[],
    relativeContainer: HTMLElement,
  ): readonly EditorProofreadingIssueRects[];
  getIssueTextGeometry(
    issue: EditorProofreadingIssue,
  ): EditorProofreadingIssueTextGeometry | undefined;
  /** In viewport coordinates. */
  readTextRangeRects(range: EditorProofreadingTextRange): readonly EditorProofreadingRect[];
  /** Calls the listener when earlier measurements no longer hold. Returns an unsubscribe function. */
  subscribeToTextReads(listener: () => void): () => void;
}

/** The live issues of one editor, and the user's decisions on them. */
export interface EditorProofreadingRuntime
  extends ReactiveModel<EditorProofreadingDiagnosticState> {
  acceptIssue(issueId: string): void;
  acceptAllIssues(): void;
  ignoreIssue(issueId: string): void;
  /** Reads the text at once instead of after the next pause. */
  check(request: EditorProofreadingSnapshotRequest): void;
  /** Switches these checkers on and all others off. */
  setEnabledCheckers(checkerIds: readonly string[]): void;
}

/** Proofreading of one running editor, for its views and for auto-correct. */
export interface EditorProofreadingHost {
  readonly runtime: EditorProofreadingRuntime;
  readonly presentationPort: EditorProofreadingPresentationPort;
  /** Cheap enough for every key: it never reads the editor's model. */
  resolveLiveTextUnit(
    input: EditorProofreadingLiveTextInput,
  ): EditorProofreadingLiveTextUnit | undefined;
  /** The same for content that an undo has just rebuilt, so it reads that first. */
  resolveRestoredLiveTextUnit(
    input: EditorProofreadingLiveTextInput,
  ): EditorProofreadingLiveTextUnit | undefined;
  /** Reads the text again soon, after auto-correct has changed it itself. */
  queueEditorEvent(event: EditorProofreadingEditorEvent): void;
  /** Takes the one receiver of undo snapshots. Returns a function that removes it. */
  connectAutoCorrect(connection: EditorProofreadingSnapshotConnection): () => void;
  dispose(): void;
}

export interface EditorProofreadingHostOptions {
  readonly editor: EditorInstance;
  readonly checkers: readonly EditorProofreadingChecker[];
  readonly initialEnabledCheckerIds: readonly string[];
}

export type CreateEditorProofreadingHost = (
  options: EditorProofreadingHostOptions,
) => EditorProofreadingHost;
