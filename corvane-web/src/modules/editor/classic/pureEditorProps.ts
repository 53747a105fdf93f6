import type { EitherResult } from 'corvane-err-utils';
import type { ClassicEditorInstance } from '#web/service/bodyEditor/index.ts';
import type { MailEditorProps } from '../mailEditor/mailEditorProps.ts';
import type { EditorFontStyle } from '../types.ts';
import type { ImageUpload } from './imageUpload.ts';

/** Nearly those of the newer editor, so that a page can mount either. */
export interface PureEditorProps
  extends Omit<MailEditorProps, 'onEditorReady' | 'collapseQuote' | 'showError'> {
  /** Keeps the quoted mail out of the editor until the user unfolds it. Read once, at mount. */
  collapseQuote?: boolean;
  onEditorReady?: (instance: ClassicEditorInstance) => void;
  /** Relative URLs in the text are resolved against it. */
  baseUrl?: string;
  /** Without it, the toolbar can't insert pictures from the computer. */
  imageUpload?: ImageUpload;
  /** Reads a picture as data. Without it, pictures of a server can't be turned. */
  readImage?: (src: string) => Promise<EitherResult<string>>;
  /** Without it, the menus don't offer to make a font the default one. */
  onSaveDefaultFont?: (font: EditorFontStyle) => void;
  /** Whether the host may give the editor a proofreader. Read once, at mount. */
  canProofread?: boolean;
}
