/** What the application's menu offers; a window without a frame draws the menu itself. */
export interface AppMenuContract {
  methods: {
    showPreferenceWindow(): void;
    /** Asks whether to delete what can be loaded again, and then starts the application anew. */
    clearCache(): void;
  };
  events: Record<never, never>;
}
