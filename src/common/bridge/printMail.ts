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

export interface PrintMailContract {
  methods: {
    /** Opens a print window for the mail. */
    open(request: PrintMailRequest): SerializedResult<undefined>;
  };
  events: Record<never, never>;
}
