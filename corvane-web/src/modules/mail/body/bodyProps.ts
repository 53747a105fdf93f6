import type { EitherResult } from 'corvane-err-utils';
import type { MailPerson } from 'corvane-request-routes';

export interface HyperLinkThreatPolicy {
  /** Resolves to true when the URL is unsafe. */
  shouldIntercept: (url: string) => Promise<boolean>;
  /**
   * Has the service check the URL, then opens it or warns. Reports its own failures. `isAwaited` is
   * that of the click.
   */
  openUrlWithValidation: (url: string, isAwaited: () => boolean) => Promise<unknown>;
}

export type DecodeMailByPassword = (request: {
  context: string;
  password: string;
}) => Promise<EitherResult<unknown>>;

export interface BodyImageDownloadControl {
  onDownload: (image: { src: string; fileName: string }) => unknown;
}

export interface WebmailHtmlRendererProps {
  body: string;
  /** Buttons that grant access or release mail ask first, unless this is a system account. */
  from?: MailPerson;
  defaultCollapsedQuote?: boolean;
  showMentionedPeopleDetail?: boolean;
  disableBodySelection?: boolean;
  /** Lets nothing load from the web, which would tell the sender that the mail was opened. */
  blockRemoteContent?: boolean;
  /** Follows the theme unless given. */
  autoDarkMode?: boolean;
  /** Without it, the image preview offers no download. */
  bodyImageDownloadControl?: BodyImageDownloadControl;
  decodeMailByPassword?: DecodeMailByPassword;
  hyperLinkThreatPolicy?: HyperLinkThreatPolicy;
  /** Called after every render with the element that holds the body; it may be in a frame. */
  onRendered?: (root: HTMLElement) => void;
}

export interface MailBodyProps extends WebmailHtmlRendererProps {
  isHtml: boolean;
}
