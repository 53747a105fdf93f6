/** The home page's word to the main process. */
export interface HomepageLoadContract {
  methods: {
    /** The page listens to the events of the application: what waited for it may come. */
    ready(): void;
  };
  events: Record<never, never>;
}
