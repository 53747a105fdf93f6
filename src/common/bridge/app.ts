export interface MailRecipient {
  name: string;
  email: string;
}

/** A request to the home page to compose a new mail. */
export interface ComposeMailParams {
  to?: MailRecipient[];
  cc?: MailRecipient[];
  bcc?: MailRecipient[];
  subject?: string;
  body?: { content: string; contentType: 'html' };
}

/**
 * A web page to show in a window of the application. The window of a key is there once: a second
 * call brings it to the front. Only URLs of the web are opened.
 */
export type LinkInApp =
  | { singletonKey: string; initialTitle: string; initialUrl: string }
  | { singletonKey?: undefined; title: string; url: string };

/** The application itself. */
export interface AppContract {
  methods: {
    quit(): void;
    relaunch(): void;
    openLinkInApp(link: LinkInApp): void;
  };
  events: {
    composeMail: [mail: ComposeMailParams];
    /** The user clicked the notification of a new mail. */
    showMailDetail: [mail: { mailId: string; accountId: string }];
  };
}
