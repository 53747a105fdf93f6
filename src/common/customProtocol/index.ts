export * from './attachmentUri.ts';
export * from './avatarUri.ts';

/** Serves the application's own files to its pages. */
export const corvanedesktopresProtocol = 'corvanedesktopres';

/** The URL of an application file, given relative to the application's folder. */
export function getLocalReourceUri(relativePath: string): string {
  return `${corvanedesktopresProtocol}://${relativePath}`;
}
