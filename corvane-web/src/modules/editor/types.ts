import type { BasicError, EitherResult } from 'corvane-err-utils';
import type { CSSProperties, ReactNode, Ref } from 'react';
import type {
  ContentModelImage,
  EditorPlugin,
  IEditor,
  ReadonlyContentModelImage,
} from 'roosterjs-content-model-types';
import type { CopyAction, CopyEditorImages } from './clipboard/copyEditorImages.ts';
import type { ImageSrcTransformer } from './images/imageSources.ts';

/** The contract between a page and any body editor. Only `getContent` is always present. */
export interface ComposeEditorHandle {
  /** HTML, or plain text from the plain-text editor. Undefined while no body can be read. */
  getContent(): string | undefined;
  setContent?(html: string): void;
  /** Inserts at the caret, or at the start without one. Ignored in source mode. */
  insertHtml?(html: string): void;
  /** Call after writing into the root directly, so that the placeholder is checked again. */
  markDirty?(): void;
  waitForPendingUploads?(): Promise<void>;
  /** False when a pending cut of images failed or was cancelled; the error has been reported. */
  waitForPendingCut?(): Promise<boolean>;
  waitForPendingImageUpload?(): Promise<unknown>;
  getRoot?(): HTMLElement | undefined;
  focus?(): void;
  /** Where the caret stands, for `initialCaretOffset`. Undefined without one and in source mode. */
  getCaretOffset?(): number | undefined;
  isDirty?(): boolean;
  cleanDirty?(): void;
  hasInsertedAiGeneratedContent?(): boolean;
}

export type RichEditorHandle = Required<
  Omit<
    ComposeEditorHandle,
    'getContent' | 'isDirty' | 'cleanDirty' | 'hasInsertedAiGeneratedContent'
  >
> & { getContent(): string };

/** A mounted editor, for hosts that do more than read and write the body. */
export interface EditorInstance {
  editor: IEditor;
  root: HTMLElement;
  /** Adds HTML after the last block in one undoable step; false in source mode. */
  appendHtml(html: string): boolean;
  /** Inserts image files at the caret and uploads them, as the toolbar does. */
  insertImageFiles(files: readonly File[]): void;
  /** Shows a placeholder at the caret until `loadImage` resolves to the image's source. */
  insertImage(loadImage: () => Promise<EitherResult<string>>): Promise<EitherResult<undefined>>;
  /**
   * Changes images through the content model, without an undo step and without moving the caret.
   * Synchronous unless the user is composing text, in which case it waits for the composition.
   */
  updateImages(
    matches: (image: ReadonlyContentModelImage) => boolean,
    update: (image: ContentModelImage) => void,
  ): Promise<void>;
  /** Makes the handle's waits for uploads cover a task of the host. */
  trackUpload(task: Promise<unknown>): void;
}

export interface EditorFontStyle {
  /** Empty for the system's default font. */
  family: string;
  size: string;
  color: string;
}

/** Resolves to the image's URL, or to undefined after it has shown the failure to the user. */
export type UploadImage = (file: File) => Promise<string | undefined>;

/** Lets the host change the HTML before the source view shows it. */
export interface SourceContentPreparation {
  beforeRead?(): unknown;
  prepare(html: string, signal: AbortSignal): Promise<EitherResult<string>>;
}

export interface RoosterEditorProps {
  ref?: Ref<RichEditorHandle>;
  /** Read once, at mount. */
  initialContent?: string;
  placeholder?: string;
  /** The accessible name of the body. */
  label?: string;
  autoFocus?: boolean;
  /** Where an editor that takes the focus at mount puts the caret. Otherwise that is the start. */
  initialCaretOffset?: number;
  defaultFontStyle?: EditorFontStyle;
  /** Fonts that the organization adds to the font menu. */
  additionalFontFamilies?: readonly string[];
  /** Blocks with these classes keep them. Pass a stable array: a new one drops the export cache. */
  preservedBlockClassNames?: readonly string[];
  /** Read once, at mount. */
  plugins?: readonly EditorPlugin[];
  /** Item keys and "|" separators; `BASIC_TOOLBAR_CONFIG` by default. */
  toolbarConfig?: readonly string[];
  /** The host's own items by key. A key with neither a host item nor a built-in one is skipped. */
  toolbarItems?: Readonly<Record<string, ReactNode>>;
  renderUnderToolbar?: ReactNode;
  /** Shown after the body, inside its scrolling area. */
  renderUnderBody?: (state: { isSourceMode: boolean }) => ReactNode;
  sourceContentPreparation?: SourceContentPreparation;
  /** Without it, inserted images stay data URLs and cannot be replaced. */
  uploadImage?: UploadImage;
  /** Pass a stable object: a new one drops the export cache. */
  imageSrcTransformer?: ImageSrcTransformer;
  copyEditorImages?: CopyEditorImages;
  onImageCopyError?: (error: BasicError, action: CopyAction) => void;
  /** The body was edited. Not called for `setContent` and `insertHtml`; it never exports. */
  onChange?: () => void;
  onEditorReady?: (instance: EditorInstance) => void;
  /** Called at unmount, while the body can still be read through the given handle. */
  onEditorDispose?: (handle: RichEditorHandle) => void;
  /** With a fixed height the body scrolls; without, the editor grows and its toolbar sticks. */
  className?: string;
  style?: CSSProperties;
}
