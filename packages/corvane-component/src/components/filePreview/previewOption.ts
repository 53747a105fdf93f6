/** Numbered differently from the service's preview types: always map by kind. */
export const PreviewOptionType = { Image: 0, Iframe: 1, Unsupported: 2, Error: 3 } as const;

/** What the preview shows for one file. */
export type PreviewOption =
  | { type: typeof PreviewOptionType.Image; imageSrc: string; name: string }
  | { type: typeof PreviewOptionType.Iframe; iframeSrc: string; enablePrint: boolean }
  | {
      type: typeof PreviewOptionType.Unsupported;
      message: string;
      fileName?: string;
      iconUrl: string;
    }
  | { type: typeof PreviewOptionType.Error; errorMessage?: string };
