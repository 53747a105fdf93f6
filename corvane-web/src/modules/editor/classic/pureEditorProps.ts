import type { ClassicEditorInstance } from '#web/service/bodyEditor/index.ts';
import type { MailEditorProps } from '../mailEditor/mailEditorProps.ts';
import type { ImageUpload } from './imageUpload.ts';

/** Nearly those of the newer editor, so that a page can mount either. */
export interface PureEditorProps extends Omit<MailEditorProps, 'onEditorReady' | 'collapseQuote'> {
  onEditorReady?: (instance: ClassicEditorInstance) => void;
  /** Relative URLs in the text are resolved against it. */
  baseUrl?: string;
  /** Without it, the toolbar can't insert pictures from the computer. */
  imageUpload?: ImageUpload;
  /** Whether the host may give the editor a proofreader. Read once, at mount. */
  canProofread?: boolean;
}
