/** Serves the application's own files to its pages. */
export const corvanedesktopresProtocol = 'corvanedesktopres';

/** Serves attachments; with its colon, as a parsed address reports it. */
export const mailAttachmentDownloadProtocol = 'corvane-desktop-mail-attachment:';

/** The address of an application file, given relative to the application's folder. */
export function getLocalReourceUri(relativePath: string): string {
  return `${corvanedesktopresProtocol}://${relativePath}`;
}
