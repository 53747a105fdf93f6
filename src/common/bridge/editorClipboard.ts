import type { SerializedResult } from 'corvane-err-utils';

/** Copies editor content with embedded images to the system clipboard, as a small transaction. */
export interface EditorClipboardContract {
  methods: {
    /** Opens a copy, replacing any pending one, and returns its token. */
    begin(): string;
    /** Returns the image as a data URL. */
    readImage(url: string): SerializedResult<string>;
    /** Fails unless the copy is still the pending one and the clipboard is unchanged. */
    write(token: string, html: string, text: string): SerializedResult<undefined>;
  };
  events: Record<never, never>;
}

type Methods = EditorClipboardContract['methods'];

/** The fragment as a page calls it. */
export type EditorClipboardBridge = {
  [Name in keyof Methods]: (
    ...args: Parameters<Methods[Name]>
  ) => Promise<Awaited<ReturnType<Methods[Name]>>>;
};
