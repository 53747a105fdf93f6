import type { SerializedResult } from 'corvane-err-utils';

export interface PreviewContract {
  methods: {
    /** Downloads an attachment, named by its attachment URI, for `previewLocalFile`. */
    prepareLocalFile(accountId: string, uri: string): SerializedResult<undefined>;
    /** Opens an attachment with the system's program for it, and downloads it first if need be. */
    previewLocalFile(accountId: string, uri: string): SerializedResult<undefined>;
  };
  events: Record<never, never>;
}
