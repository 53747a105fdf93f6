import type { BasicError, EitherResult } from 'corvane-err-utils';
import type { CSSProperties, ReactNode, Ref } from 'react';
import type { EditorPlugin } from 'roosterjs-content-model-types';
import type {
  ComposeEditorHandle,
  EditorInstance,
  RichEditorHandle,
} from '#web/service/bodyEditor/index.ts';
import type { CopyAction, CopyEditorImages } from './clipboard/copyEditorImages.ts';
import type { ImageSrcTransformer } from './images/imageSources.ts';

export type { ComposeEditorHandle, EditorInstance, RichEditorHandle };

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
  /** Stands behind the placeholder. Its controls need to take pointer events themselves. */
  placeholderExtra?: ReactNode;
  /** The accessible name of the body. */
  label?: string;
  autoFocus?: boolean;
  /** Where the caret belongs before the editor has had one. Otherwise that is the start. */
  getInitialCaretOffset?: () => number | undefined;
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
  /** Tells the user what couldn't be done. */
  showError: (text: string) => void;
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
