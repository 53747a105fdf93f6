import type { ValueOf } from '../utils/valueOf.ts';

/** How an attachment can be previewed. */
export const PreviewType = { HTML: 0, Image: 1, Unsupported: 2 } as const;
export type PreviewType = ValueOf<typeof PreviewType>;

/** What the preview service says of a file. */
export const PreviewMetaStatus = {
  Success: '000000',
  Unsupported: '200000',
  TokenExpired: '200300',
} as const;
export type PreviewMetaStatus = ValueOf<typeof PreviewMetaStatus>;

/** What the preview service made of a file. */
export const PreviewMetaContentType = { HTML: '100', Image: '101' } as const;
export type PreviewMetaContentType = ValueOf<typeof PreviewMetaContentType>;
