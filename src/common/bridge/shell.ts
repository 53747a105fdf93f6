/** Programs of the system. */
export interface ShellContract {
  methods: {
    /** Opens a web URL, or one of the messaging program. */
    openInBrowser(url: string): void;
  };
  events: Record<never, never>;
}
