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
  };
  events: { maximize: []; unmaximize: [] };
}
