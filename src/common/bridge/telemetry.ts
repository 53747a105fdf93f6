/** A script or style sheet; it is used only if its digest is right. */
interface PageFile {
  src: string;
  integrity: string;
}

/** What a page needs to report usage and errors. */
export interface PageTelemetrySettings {
  /** The script that sends usage events; without it, the page has no tracker. */
  recorder?: PageFile & { logKey: string };
  /** Where surveys are read from, and what renders them. */
  surveys?: {
    configUrl: string;
    frameUrl?: string;
    ui: { script: PageFile; style: PageFile };
  };
  /** Takes the load times of files, when a view took long. */
  logServiceUrl?: string;
  /** Whether the page reports errors, requests and load times. */
  isTraced: boolean;
  version: string;
  env: 'dev' | 'prod';
}

export interface TelemetryContract {
  methods: {
    /** Nothing in an edition that sends nothing: the page then has neither tracker nor trace client. */
    getPageSettings(): PageTelemetrySettings | undefined;
    /** Takes the batches of events that a page can't send any more. They leave after the next start. */
    keepEvents(batches: readonly string[]): void;
    sendTraceRecords(records: readonly Record<string, unknown>[]): void;
  };
  events: Record<never, never>;
}
