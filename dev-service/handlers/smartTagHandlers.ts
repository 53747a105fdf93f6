/*
 * Suggests, describes, previews and applies tags that match mail by a textual rule. The same
 * matchesSmartTagRule test serves suggestions, preview and tagging, so a preview shows what a tag
 * would pick up. Work is limited to the first 300 mails that the mailbox lists. Tagging stays off
 * until NavigateInitSystemTags has set enableAIMailTag in the mailbox settings, which
 * applySmartTag checks.
 */
import { z } from 'zod';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { matchesSmartTagRule } from '../mailbox/smartTagRule.ts';
import { findOriginal } from '../sample/translateTexts.ts';
import { type Handlers, handler, jsonText } from './Handler.ts';
import { changeSettingsV2, readSettingsV2 } from './settingsV2Handlers.ts';

const pageLength = 50;
const recentMailCount = 300;

/**
 * The descriptions also serve as matching rules, so rewording one changes which mails lead to the
 * suggestion.
 */
const systemTags = [
  { name: 'Invoices', description: 'Invoices, payments and receipts', color: '#05cd99' },
  { name: 'Meetings', description: 'Meetings, agendas and minutes', color: '#3954e4' },
  { name: 'Travel', description: 'Flights, hotels and itineraries', color: '#fb8c00' },
  { name: 'Contracts', description: 'Contracts, tenders and agreements', color: '#6c3bcf' },
];

export const smartTagHandlers: Handlers = {
  NavigateGetSystemTags: handler({}, () => ({
    tags: systemTags.map((tag) => ({ ...tag, id: tag.name.toLowerCase() })),
  })),

  NavigateGetIntelligentTagSuggestions: handler({}, (_, { mailbox }) => {
    const recent = listRecentMail(mailbox);
    return { tags: systemTags.filter((tag) => recent.some(matchesSmartTagRule(tag.description))) };
  }),

  NavigateInitSystemTags: handler({ tags: jsonText(z.array(z.never())) }, (_, { mailbox }) => {
    // This key is not among the declared settings; it is accepted by their catchall as a plain
    // boolean.
    changeSettingsV2(mailbox, { enableAIMailTag: true });
    return {};
  }),

  NavigateWriteSmartTagRule: handler({ name: z.string().trim().min(1) }, ({ name }) => {
    // Translates a localized name back before comparing, since the known names are English. An
    // unknown name gets a generic description with the name as typed.
    const original = findOriginal(name).toLowerCase();
    const known = systemTags.find((tag) => tag.name.toLowerCase() === original);
    return { description: known?.description ?? `Mail about ${name}` };
  }),

  NavigateMatchSmartTagRule: handler(
    { description: z.string().trim().min(1), offset: z.coerce.number().int().min(0) },
    ({ description, offset }, { mailbox }) => {
      // Takes a page of 50 before filtering, so the answer may hold few or no matches and still
      // have a nextOffset. Clients should go on until it is missing: after a page shorter than 50,
      // or at offset 250, where the next would be 300.
      const page = mailbox.mails.list({}, { offset, length: pageLength });
      const nextOffset = offset + pageLength;
      return {
        mails: page.filter(matchesSmartTagRule(description)).map(({ mailId, subject, from }) => ({
          mailId,
          subject,
          senderName: from.name || from.email,
        })),
        ...(page.length === pageLength && nextOffset < recentMailCount && { nextOffset }),
      };
    },
  ),
};

const listRecentMail = ({ mails }: Mailbox) =>
  mails.list({}, { offset: 0, length: recentMailCount });

/** Tags the recent mail that matches a smart tag's rule, once smart tags are switched on. */
export function applySmartTag(mailbox: Mailbox, tagId: string): void {
  const tag = mailbox.tags.find(tagId);
  // Does nothing for an unknown tag, an ordinary tag, or while smart tags are switched off.
  if (!tag?.ai || !readSettingsV2(mailbox).enableAIMailTag) return;
  const matching = listRecentMail(mailbox).filter(matchesSmartTagRule(tag.aiDescription));
  mailbox.mails.mark(matching, { addTagIds: [tagId] });
  const aiTagAbstract = JSON.stringify({ tagId, abstract: tag.aiDescription });
  for (const { headers, ...mail } of matching) {
    // Spreads the existing headers so that they are kept beside the added aiTagAbstract, which
    // records the tag and its rule.
    mailbox.mails.changeContent({ ...mail, headers }, { headers: { ...headers, aiTagAbstract } });
  }
}
