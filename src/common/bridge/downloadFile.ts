import type { SerializedResult } from 'corvane-err-utils';

export interface DownloadedFile {
  /** The name that the file was saved under. */
  filename: string;
  downloadedFilePath?: string;
}

export interface DownloadFileContract {
  methods: {
    /** Returns the URI under which a page can show the file, such as a thumbnail. */
    signAttachmentUri(uri: string): string;
    /**
     * Asks where to save and downloads there. An error may carry `filename`; a cancelled dialog or
     * download is `ATTACHMENT_DOWNLOAD_USER_CANCEL_SELECT_FILE`.
     */
    downloadAttachment(
      accountId: string,
      url: string,
      filename?: string,
      /** Names the download for `started` and `cancel`. */
      downloadId?: string,
    ): SerializedResult<DownloadedFile>;
    cancel(downloadId: string): void;
  };
  events: {
    /** The user has chosen where to save. */
    started: [download: { downloadId: string; filename: string }];
  };
}
