export const MIME_TYPES = { HTML: 'text/html', TEXT: 'text/plain' } as const;

export const NONEMPTY_REG = /^\s+$/;

/** Contents by type. Those of texts are strings; a picture is a file or its URL. */
export type ClipboardContents = Readonly<Record<string, string | Blob>>;

/** Whether contents of the type are files, not texts. */
export const isFileMimeType = (type: string): boolean => /^(image|audio|video)\//.test(type);
