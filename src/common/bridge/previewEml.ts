import type { SerializedResult } from 'corvane-err-utils';
import type { MailActionAttachment, MailActionMessage } from './app.ts';

export type MailFileAction = 'replyMail' | 'replyAllMail' | 'forwardMail';

/** The mail file that a preview window shows. */
export interface PreviewEmlContract {
  methods: {
    /** The content of the calling window's file; no window can read another one. */
    readFile(): SerializedResult<Uint8Array>;
    /** Prompts for a path and writes the file there. Cancelling is not an error. */
    saveAttachment(attachment: MailActionAttachment): SerializedResult<undefined>;
    /** Opens a reply or forward in the main window. */
    startCompose(action: MailFileAction, mail: MailActionMessage): void;
  };
  events: Record<never, never>;
}
