import type { SerializedResult } from 'corvane-err-utils';

export interface PreviewContract {
  methods: {
    /** Opens an attachment, named by its attachment URI, with the system's program for it. */
    previewLocalFile(accountId: string, uri: string): SerializedResult<undefined>;
  };
  events: Record<never, never>;
}
