import type { SerializedResult } from 'corvane-err-utils';

/** The mail file that a preview window shows. */
export interface PreviewEmlContract {
  methods: {
    /** The content of the calling window's file; no window can read another one. */
    readFile(): SerializedResult<Uint8Array>;
  };
  events: Record<never, never>;
}
