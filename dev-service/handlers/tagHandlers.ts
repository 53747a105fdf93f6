/*
 * Answers the client's requests to create, rename, recolor, reorder and remove the tags of a
 * mailbox, and to read or replace its important-mail settings. Renaming, recoloring and updating
 * share changeTag and differ only in the fields that their schemas let through. Handlers that
 * receive a tag id look it up through findTag first, so a stale id is refused before anything is
 * written.
 */
import { z } from 'zod';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import type { CountedTag, Tag } from '../mailbox/TagStore.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { importantMail } from '../settings/mailSettings.ts';
import { toNavigationTag } from '../wire/webMailRecords.ts';
import { type Call, flag, type Handlers, handler } from './Handler.ts';
import { applySmartTag } from './smartTagHandlers.ts';

const tagId = z.string();
/**
 * Trimming runs before the length check, so a name of nothing but spaces is refused.
 */
const name = z.string().trim().min(1).max(100);
const color = z.string().regex(/^(#[0-9a-f]{6}|rgba?\([\d., ]+\))$/i);
const smartFields = { ai: flag.optional(), aiDescription: z.string().optional() };

const importantMailInfo = z.strictObject({
  enabled: z.boolean(),
  fromVipContacts: z.boolean(),
  fromManager: z.boolean(),
  onlyToMe: z.boolean(),
  highPriority: z.boolean(),
});

export const tagHandlers: Handlers = {
  NavigateCreateTag: handler(
    { name, color: color.default('#7f8c8d'), ...smartFields },
    ({ name, color, ...smart }, { mailbox }) => {
      // Comes before create, so a refused name leaves no tag behind.
      refuseTakenName(mailbox, name);
      const { id } = mailbox.tags.create(name, color, smart);
      applySmartTag(mailbox, id);
      // Looks the tag up afresh, because what create returned predates applySmartTag.
      return { tag: toNavigationTag(findTag(mailbox, id)) };
    },
  ),

  NavigateRenameTag: handler({ tagId, name }, changeTag),
  NavigateChangeTagColor: handler({ tagId, color }, changeTag),
  NavigateUpdateTag: handler({ tagId, name, color: color.optional(), ...smartFields }, changeTag),

  NavigateChangeTagOrder: handler(
    { tagId, prevTagId: tagId.optional(), nextTagId: tagId.optional() },
    ({ tagId, prevTagId, nextTagId }, { mailbox }) => {
      const moved = findTag(mailbox, tagId);
      const others = mailbox.tags.list().filter(({ id }) => id !== tagId);
      // Positions are worked out in the list without the moved tag. The next neighbour wins if it
      // is found. Otherwise the tag goes behind the previous one: in [A, B, C] with A as previous,
      // 0 + 1 gives index 1, between A and B. If neither is found, -1 + 1 gives 0, which is falsy,
      // so the tag goes to the end.
      const next = others.findIndex(({ id }) => id === nextTagId);
      const index =
        next === -1 ? others.findIndex(({ id }) => id === prevTagId) + 1 || others.length : next;
      for (const [position, tag] of others.toSpliced(index, 0, moved).entries()) {
        // Positions count from 1, and only tags whose number differs are written.
        if (tag.position !== position + 1) mailbox.tags.change(tag, { position: position + 1 });
      }
      return { tags: mailbox.tags.list().map(toNavigationTag) };
    },
  ),

  NavigateRemoveTag: handler({ tagId }, ({ tagId }, { mailbox }) => {
    const { id } = findTag(mailbox, tagId);
    // Takes the id off the mails listed under the tag before the tag goes, so that they don't
    // point to a removed one.
    mailbox.mails.mark(mailbox.mails.list({ tagId }), { removeTagIds: [id] });
    mailbox.tags.remove(id);
    return {};
  }),

  GetImportantMailInfo: handler({}, (_, { mailbox }) => ({ info: importantMail.read(mailbox) })),

  UpdateImportantMailInfo: handler({ info: importantMailInfo }, ({ info }, { mailbox }) => {
    importantMail.write(mailbox, info);
    return {};
  }),
};

export function findTag({ tags }: Mailbox, id: string): CountedTag {
  const tag = tags.find(id);
  if (!tag) throw new ServiceRefusal('tag.notFound', 'This tag no longer exists.');
  return tag;
}

/**
 * The comparison is exact, including case. A caller that changes a tag passes its id as ownId, so
 * that a tag may keep its own name; without ownId, every tag of that name counts.
 */
function refuseTakenName({ tags }: Mailbox, name: string, ownId?: string): void {
  if (tags.list().some((tag) => tag.name === name && tag.id !== ownId)) {
    throw new ServiceRefusal('tag.nameTaken', 'A tag named “{0}” already exists.', name);
  }
}

function changeTag(
  { tagId, ...changes }: { tagId: string } & Partial<Omit<Tag, 'id'>>,
  { mailbox }: Call,
) {
  const tag = findTag(mailbox, tagId);
  if (changes.name !== undefined) refuseTakenName(mailbox, changes.name, tagId);
  mailbox.tags.change(tag, changes);
  // Only an absent description skips this; an empty one still counts as a change.
  if (changes.aiDescription !== undefined) applySmartTag(mailbox, tagId);
  return {};
}
