import type { UserSetting } from 'corvane-core-sdk';
import type { SerializedResult } from 'corvane-err-utils';

export interface PrintedWatermark {
  text?: string | string[];
  imageUrl?: string;
  density?: number;
  rotation?: number;
}

export interface PrintMailRequest {
  accountId: string;
  mailId: string;
  charset?: string;
  /** The marks that the account's organisation puts on every mail. */
  watermark?: PrintedWatermark;
  /** As the main window has them; the start-up data lacks what the user has changed since. */
  userSetting: Partial<Pick<UserSetting, 'timeZone' | 'timeZoneIdV2' | 'priorDisplayNameRcpType'>>;
}

export interface PrintedText {
  body: string;
  isHtml: boolean;
}

export interface PrintMailContract {
  methods: {
    /**
     * Opens a print window for the mail. It loads the text by itself, unless the user has opened
     * that with a password.
     */
    open(request: PrintMailRequest, openedText?: PrintedText): SerializedResult<undefined>;
    /** Returns the opened text to the print window that calls. */
    getOpenedText(): PrintedText | undefined;
  };
  events: Record<never, never>;
}
