/*
 * Records which addresses have agreed to receive mail forwarded from a mailbox. `requestConsent`
 * stores an open consent with a random token and mails a link that carries it; `giveConsent` finds
 * the consent by that token and marks it, after which `hasConsented` is true.
 */
import { randomUUID } from 'node:crypto';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { type Html, html } from '../signIn/html.ts';
import { defineRecord } from './defineRecord.ts';

/** One consent serves automatic forwarding and all rules. */
const consents = defineRecord<{ email: string; token: string; isGiven: boolean }[]>(
  'forwardConsents',
  [],
);

/**
 * Addresses are stored in lower case, so the case of the given one does not matter.
 */
const findConsent = (mailbox: Mailbox, email: string) =>
  consents.read(mailbox).find((consent) => consent.email === email.toLowerCase());

export const hasConsented = (mailbox: Mailbox, email: string) =>
  findConsent(mailbox, email)?.isGiven === true;

/** Mails a target the link with which it agrees to receive forwarded mail. */
export function requestConsent(
  {
    postOffice,
    origin,
  }: {
    postOffice: { notify(email: string, subject: string, body: Html): void };
    origin: string;
  },
  mailbox: Mailbox,
  email: string,
): void {
  const known = findConsent(mailbox, email);
  if (known?.isGiven) return;
  // An open consent is used again with its token, so links from earlier mails stay valid and no
  // second entry arises.
  const consent = known ?? { email: email.toLowerCase(), token: randomUUID(), isGiven: false };
  if (!known) consents.update(mailbox, (all) => [...all, consent]);
  const { email: owner, displayName } = mailbox.account;
  // The link names the owner too, because tokens are kept per mailbox.
  const link = `${origin}/confirmForwarding?${new URLSearchParams({ owner, token: consent.token })}`;
  postOffice.notify(
    email,
    `${displayName} wants to forward mail to you`,
    html`<p>${displayName} (${owner}) wants to forward mail to this address.</p>
      <p><a href="${link}">Agree to receive it</a></p>`,
  );
}

/** Returns false for an unknown token. */
export function giveConsent(mailbox: Mailbox, token: string): boolean {
  const all = consents.read(mailbox);
  const consent = all.find((each) => each.token === token);
  // Marks the entry within the list just read, which the write below then stores.
  if (consent) consent.isGiven = true;
  consents.write(mailbox, all);
  return consent !== undefined;
}
