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
    /** The same while something runs that would stop halfway: what to say about it, or nothing. */
    setUnfinishedWork(text: string): void;
    /** The page has done what `beforeQuit` requests. */
    readyToQuit(): void;
  };
  events: {
    maximize: [];
    unmaximize: [];
    /** The application ends as soon as the page has finished what can't wait. */
    beforeQuit: [];
  };
}
