/** The home page's word to the main process. */
export interface HomepageLoadContract {
  methods: {
    /** The page has subscribed to the application's events, so queued ones are sent now. */
    ready(): void;
    /** The page has unsubscribed, as while no account is usable. Events are queued until `ready`. */
    stopped(): void;
  };
  events: Record<never, never>;
}
