import type { EitherResult } from 'corvane-err-utils';
import type { ContentModelImage, EditorPlugin, IEditor } from 'roosterjs-content-model-types';

/** The contract between a page and any body editor. Only `getContent` is always present. */
export interface ComposeEditorHandle {
  /** HTML, or plain text from the plain-text editor. Undefined while no body can be read. */
  /** With `forPlainText`, without what the editor has added and would become another line there. */
  getContent(options?: { forPlainText?: boolean }): string | undefined;
  /**
   * The body as it stands in the page, for a backup. Unlike `getContent`, it takes no time for a long
   * body. An editor that opens it returns what this one would.
   */
  peekContent?(): string | undefined;
  /**
   * The caret stays where it is, as long as the text around it does. Undo and redo call `change`, which
   * switches what the page has changed together with the text.
   */
  setContent?(html: string, change?: () => void): void;
  /** The field in which the user edits plain text, or the HTML source. */
  getTextArea?(): HTMLTextAreaElement | undefined;
  /** Await it before `setContent`, which would end the composition of a character. */
  waitForComposition?(): Promise<void>;
  /**
   * Inserts at the caret, or at the start without one. Ignored in source mode. With `keepsCaret`, the
   * user goes on in front of it.
   */
  insertHtml?(html: string, options?: { keepsCaret?: boolean }): void;
  /** Call after writing into the root directly, so that the placeholder is checked again. */
  markDirty?(): void;
  waitForPendingUploads?(): Promise<void>;
  /** False when a pending cut of images failed or was cancelled; the error has been reported. */
  waitForPendingCut?(): Promise<boolean>;
  waitForPendingImageUpload?(): Promise<unknown>;
  getRoot?(): HTMLElement | undefined;
  focus?(): void;
  /** Where the caret stands, for `getInitialCaretOffset`. Undefined without one and in source mode. */
  getCaretOffset?(): number | undefined;
  isDirty?(): boolean;
  cleanDirty?(): void;
  hasInsertedAiGeneratedContent?(): boolean;
}

export type RichEditorHandle = Required<
  Omit<
    ComposeEditorHandle,
    'getContent' | 'peekContent' | 'isDirty' | 'cleanDirty' | 'hasInsertedAiGeneratedContent'
  >
> & {
  getContent(): string;
  peekContent(): string;
  /** Whether the body is HTML that the user wrote in source mode. */
  isSourceText(): boolean;
};

/** A picture of the body. The editor can replace its element at any time. */
export type BodyImage = Pick<ContentModelImage, 'src' | 'dataset'>;

/** What a mounted editor of either generation offers hosts that do more than read and write. */
export interface BodyInstance {
  /** The body; the classic editor's is in a frame. */
  root: HTMLElement;
  /** The page's element around the body, for what stands over the text. */
  area: HTMLElement;
  /** The end of the selection, also while the focus is elsewhere. */
  getCaret(): Range | undefined;
  focus(): void;
  /**
   * Inserts HTML at the caret, or in place of a range, as an edit that one undo takes back. False in
   * source mode.
   */
  insertHtml(html: string, range?: Range): boolean;
  /**
   * Changes pictures without an undo step and without moving the caret. Synchronous unless the user
   * is composing text, in which case it waits for the composition.
   */
  updateImages(
    matches: (image: Readonly<BodyImage>) => boolean,
    update: (image: BodyImage) => void,
  ): Promise<void>;
  /** Makes the handle's waits for uploads cover a task of the host. */
  trackUpload(task: Promise<unknown>): void;
}

/** What the user has typed, at its place in a text node of the body. */
export interface TypedText {
  readonly textNode: Text;
  readonly inputStartOffset: number;
  readonly inputEndOffset: number;
  readonly inputText: string;
}

/** The newer editor, for hosts that work on its content model. */
export interface EditorInstance extends BodyInstance {
  editor: IEditor;
  /** Adds HTML after the last block in one undoable step; false in source mode. */
  appendHtml(html: string): boolean;
  /** Inserts image files at the caret and uploads them, as the toolbar does. */
  insertImageFiles(files: readonly File[]): void;
  /** Shows a placeholder at the caret until `loadImage` resolves to the image's source. */
  insertImage(loadImage: () => Promise<EitherResult<string>>): Promise<EitherResult<undefined>>;
  /**
   * Adds a plug-in to the running editor, and returns a function that removes it. It sees what
   * happens from now on, after the editor's own plug-ins, and can't handle events exclusively.
   */
  addPlugin(plugin: EditorPlugin): () => void;
  /**
   * Returns the characters behind the words that the user has typed so far, for auto-correct, whose
   * code can load after the first words. Later calls return none.
   */
  takeFirstWords(): readonly TypedText[];
}

/** A mistake in a text, from `start` to `end`. */
export interface TextCorrection {
  start: number;
  end: number;
  correction: string;
}

/** Finds mistakes for an editor that marks them itself. */
export interface TextProofreader {
  /** Whether mistakes are marked while the user writes, and not only when the user asks for it. */
  isAutomatic: boolean;
  /** Resolves to the mistakes of each text. */
  findCorrections(texts: readonly string[]): Promise<EitherResult<TextCorrection[][]>>;
  /** Resolves to what each misspelt word may have been meant to be. */
  findSuggestions(words: readonly string[]): Promise<EitherResult<Record<string, string[]>>>;
}

/** The classic editor. */
export interface ClassicEditorInstance extends BodyInstance {
  /** Without one, nothing is checked. */
  setProofreader(proofreader: TextProofreader | undefined): void;
}
