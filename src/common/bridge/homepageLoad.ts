/** The home page's word to the main process. */
export interface HomepageLoadContract {
  methods: {
    /** The page listens to the events of the application: what waited for it may come. */
    ready(): void;
    /** It listens no longer, as while no account is usable: what comes now waits for `ready`. */
    stopped(): void;
  };
  events: Record<never, never>;
}
