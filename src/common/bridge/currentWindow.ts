/** A page's own window. */
export interface CurrentWindowContract {
  methods: {
    isMaximized(): boolean;
    maximize(): void;
    unmaximize(): void;
    minimize(): void;
    close(): void;
    focus(): void;
    show(): void;
    /** While the page has unsaved drafts, quitting asks first. A new page starts with none. */
    setUnsavedDraftCount(count: number): void;
  };
  events: { maximize: []; unmaximize: [] };
}
