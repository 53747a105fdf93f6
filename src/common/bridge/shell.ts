/** Programs of the system. */
export interface ShellContract {
  methods: {
    /** Opens a link with the system's program for it, if it is of a kind that is safe to open. */
    openInBrowser(url: string): void;
  };
  events: Record<never, never>;
}
