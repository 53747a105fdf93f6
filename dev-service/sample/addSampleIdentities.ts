/*
 * Stores an alias in Clara's account settings, and her signatures in the mailbox. The personal
 * signatures are finished HTML, whereas the business one is a template with placeholders.
 */
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { changeSignatures } from '../settings/signatures.ts';
import type { AccountStore } from '../state/AccountStore.ts';
import { clara } from './people.ts';

const muted = 'color:#6b7280';

/** Gives Clara her signatures and an alias. */
export function addSampleIdentities(accounts: AccountStore, mailbox: Mailbox): void {
  accounts.changeSettings(clara.email, { aliases: ['operations@northmere.example'] });
  // The constant assertion keeps 'webmail' a literal type, which a plain object would widen to
  // string.
  const own = { sourceType: 'webmail', html: true } as const;
  // The defaults name personal signatures by id: the full one for new mails, the short one for
  // responses. The placeholders name, title and phone match the keys of businessInfo, so rename
  // them together.
  changeSignatures(mailbox, {
    personal: [
      {
        ...own,
        id: '1',
        subject: 'Full',
        content:
          `<div>Kind regards,</div><div><b>${clara.name}</b></div>` +
          `<div style="${muted}">Head of Operations · Northmere</div>` +
          `<div style="${muted}">+44 1632 960 412</div>`,
      },
      { ...own, id: '2', subject: 'Short', content: '<div>Best,</div><div>Clara</div>' },
    ],
    defaults: { TagsignatureIdForNew: '1', TagsignatureIdForResponse: '2' },
    business: [
      {
        id: 'company',
        subject: 'Northmere',
        template:
          '<div style="border-left:3px solid #3954e4;padding-left:12px">' +
          '<div><b>{{name}}</b></div><div>{{title}}</div>' +
          `<div style="${muted}">Northmere · Harbour Road 12 · {{phone}}</div></div>`,
      },
    ],
    businessInfo: { name: clara.name, title: 'Head of Operations', phone: '+44 1632 960 412' },
  });
}
