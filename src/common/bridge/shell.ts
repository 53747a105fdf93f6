/** Programs of the system. */
export interface ShellContract {
  methods: {
    /** Opens a web address, or one of the messaging program. */
    openInBrowser(url: string): void;
  };
  events: Record<never, never>;
}
