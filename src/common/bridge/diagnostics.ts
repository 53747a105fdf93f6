export const DEFAULT_FEEDBACK_DIAGNOSTICS_MAX_FILE_COUNT = 100;
export const DEFAULT_FEEDBACK_DIAGNOSTICS_MAX_BYTES = 50 * 1024 * 1024 - 1;

export interface DiagnosticsFile {
  filename: string;
  content: Uint8Array;
}

/** What a feedback mail can attach. */
export interface DiagnosticsContract {
  methods: {
    /** The last crash dump and the redacted logs, within what is left of the attachment limits. */
    collect(limits?: { maxBytes?: number; maxFileCount?: number }): {
      files: DiagnosticsFile[];
      /** What was left out or trimmed, and why. */
      issues: { code: string; reason: string }[];
    };
  };
  events: Record<never, never>;
}
