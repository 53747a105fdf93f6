/** One sender or recipient. */
export interface MailBox {
  /** Local part, at sign and domain, without angle brackets. */
  addr: string;
  /** The display name, where there is one. */
  name?: string;
}
