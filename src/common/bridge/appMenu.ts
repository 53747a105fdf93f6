export type AppMenuEntry = { type: 'separator' } | { type: 'normal'; key: string; label: string };

/** The application menu. A frameless window has no menu bar, so its page renders the menu. */
export interface AppMenuContract {
  methods: {
    /** The entries, labelled in the current language. */
    getEntries(): AppMenuEntry[];
    /** Runs the entry with this `key`. */
    activate(key: string): void;
  };
  events: { entriesChanged: [entries: AppMenuEntry[]] };
}
