export interface PrintMailRequest {
  accountId: string;
  mailId: string;
  charset?: string;
}

export interface PrintMailContract {
  methods: {
    /** Opens a print window for the mail. */
    open(request: PrintMailRequest): void;
  };
  events: Record<never, never>;
}
