import type { Person } from 'corvane-spec';
/** A request to the home page to compose a new mail. */
export interface ComposeMailParams {
  to?: Person[];
  cc?: Person[];
  bcc?: Person[];
  subject?: string;
  body?: { content: string; contentType: 'html' | 'text' };
  attachments?: MailActionAttachment[];
  /** Files that another program wanted attached, which only the user may do. */
  missingFileNames?: string[];
}

export interface MailActionAttachment {
  name: string;
  data: Uint8Array<ArrayBuffer>;
}

export interface InlineResource {
  /** The content id, without "cid:". */
  cid: string;
  contentType: string;
  data: Uint8Array | ArrayBuffer;
}

/** A mail passed by value, because the service doesn't hold it: an .eml file or an imported mail. */
export interface MailActionMessage {
  /** Empty when unknown. */
  mailId: string;
  subject?: string;
  from?: Partial<Person>;
  sender?: Partial<Person>;
  toRecipients?: Partial<Person>[];
  ccRecipients?: Partial<Person>[];
  bccRecipients?: Partial<Person>[];
  replyTo?: Partial<Person>[];
  /** An ISO date and time; empty when unknown. */
  sentDateTime?: string;
  body?: { bodyHtml?: string; bodyText?: string };
  inlineResources?: InlineResource[];
  attachments?: MailActionAttachment[];
  /** Nothing that the body names may load: its sender would learn that the mail was opened. */
  blocksRemoteContent?: boolean;
}

/**
 * A web page to show in a window of the application. The window of a key is there once: a second
 * call brings it to the front. Only URLs of the web are opened.
 */
export type LinkInApp = {
  /** The account that the page belongs to. Its window closes with the account. */
  accountId: string;
} & (
  | { singletonKey: string; initialTitle: string; initialUrl: string }
  | { singletonKey?: undefined; title: string; url: string }
);

/** The application itself. */
export interface AppContract {
  methods: {
    quit(): void;
    relaunch(): void;
    openLinkInApp(link: LinkInApp): void;
  };
  events: {
    composeMail: [mail: ComposeMailParams];
    replyMail: [mail: MailActionMessage];
    replyAllMail: [mail: MailActionMessage];
    forwardMail: [mail: MailActionMessage];
    /** The user clicked the notification of a new mail. */
    showMailDetail: [mail: { mailId: string; accountId: string }];
  };
}
