import type { ParseKeys } from 'i18next';
import type {
  ClipboardData,
  ContentModelFormatState,
  IEditor,
  PluginEvent,
} from 'roosterjs-content-model-types';
import type { ClipboardAction } from '../clipboard/tableClipboard.ts';
import type { RoosterEditorProps } from '../types.ts';
import type { CompositionTracker } from './composition.ts';
import type { PendingUploads } from './pendingUploads.ts';

/** The change source of edits that alter only how the body is shown, not what it exports. */
export const displayOnlyChangeSource = 'CorvaneDisplayOnly';

export interface ToolbarState extends ContentModelFormatState {
  coversContent?: boolean;
  hasTextIndent?: boolean;
}

/** Everything that the editor's React views render from. The body itself is never part of it. */
export interface EditorView {
  format: ToolbarState;
  isPainting?: boolean;
  source?: { text: string; isPreparing?: boolean };
  selectedImage?: HTMLImageElement;
  clickedLink?: HTMLAnchorElement;
  pasteOption?: { data: ClipboardData; top: number; left: number };
  tableMenu?: { x: number; y: number; clipboardError?: ClipboardAction };
}

export interface ContentChange {
  refreshPlaceholder?: boolean;
  notifyChange?: boolean;
  keepRawSourceHtml?: boolean;
}

/** What the controllers of one mounted editor share. */
export interface EditorContext {
  editor: IEditor;
  root: HTMLElement;
  /** The scrolling element around the root, in which floating menus are positioned. */
  area: HTMLElement;
  /** Aborted at unmount. */
  signal: AbortSignal;
  composition: CompositionTracker;
  uploads: PendingUploads;
  getProps(): RoosterEditorProps;
  getView(): EditorView;
  updateView(patch: Partial<EditorView>): void;
  onPluginEvent(listener: (event: PluginEvent) => void): void;
  markContentChanged(change?: ContentChange): void;
  updateFormatState(): void;
  /** Catches up with an edit, whether or not it produced a native input event. */
  handleInput(): void;
  showError(key: ParseKeys, name?: string): void;
}
