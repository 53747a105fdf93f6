import type { MarkedItem } from 'corvane-core-sdk';
import { isMailInEmlHiddenFolder, SystemFolderIds } from 'corvane-core-sdk/constants';
import { MailItemType } from 'corvane-interface';
import type { MailActionItem, MailActionTarget, MailTrait } from './menuAction.ts';

export const isDraft = ({ folderId }: MailTrait) => folderId === SystemFolderIds.draft;

export const isDeleted = ({ folderId }: MailTrait) => folderId === SystemFolderIds.deleted;

/** The title of Deleted or Spam for mail from there, which its conversation marks with it. */
export function getDiscardedTitleKey(mail: MailTrait) {
  if (isDeleted(mail)) return 'mail.nav.system.deleted';
  return mail.folderId === SystemFolderIds.spam ? 'mail.nav.system.spam' : undefined;
}

/** An opened .eml file is no part of the mailbox, so it can't be marked, moved or deleted. */
export const isOpenedEmlFile = ({ folderId }: MailTrait) =>
  folderId !== undefined && isMailInEmlHiddenFolder(folderId);

export const isEmptyTarget = ({ ids, queryParams }: MailActionTarget) =>
  !queryParams && ids.length === 0;

export const canChange = (target: MailActionTarget, trait: MailTrait) =>
  !isEmptyTarget(target) && !isOpenedEmlFile(trait);

/** False only when every item is known and none of them passes the test. */
export function mayInclude(target: MailActionTarget, test: (item: MailActionItem) => boolean) {
  const { ids, items = [], queryParams } = target;
  return Boolean(queryParams) || items.length < ids.length || items.some(test);
}

/** The items with their present marks, as far as the target knows them. */
export function getMarkedItems({ ids, items = [] }: MailActionTarget): MarkedItem[] {
  const known = items.length === ids.length ? items : [];
  return ids.map((id, index) => {
    const { read, tagList, folderId } = known[index] ?? {};
    return { id, read, tagList, folderId };
  });
}

export const getSenderAddresses = ({ from = [] }: MailActionItem) =>
  [from].flat().flatMap(({ displayEmail }) => displayEmail || []);

/** The addresses that a report can put on the blacklist, and trusting on the whitelist. */
export function getSenderCandidates({ type, items = [], queryParams }: MailActionTarget) {
  // A sender may give only a domain, which would stand for everybody there.
  const isDomain = (address: string) => /^@?[^@]+\.[^@]+$/.test(address);
  const senders = queryParams
    ? []
    : items.flatMap(getSenderAddresses).filter((address) => !isDomain(address));
  const isMail = type === MailItemType.mail;
  return {
    addToBlacklistAddresses: isMail ? senders : [...new Set(senders)],
    whitelistCandidateAddress: isMail && items.length === 1 ? senders[0] : undefined,
  };
}

export function getAddressDomain(address: string): string | undefined {
  const at = address.lastIndexOf('@');
  return (at >= 0 && address.slice(at + 1).trim()) || undefined;
}

/**
 * The tags that all items of a target have, and those that only some have. The loaded items of a
 * select-all stand for the others.
 */
export function getTagSelection({ ids, items = [], queryParams }: MailActionTarget) {
  const counts = new Map<string, number>();
  for (const tagId of items.flatMap(({ tagList }) => [...new Set(tagList)])) {
    counts.set(tagId, (counts.get(tagId) ?? 0) + 1);
  }
  const itemCount = queryParams ? items.length : ids.length;
  const isOnAll = (tagId: string) => counts.get(tagId) === itemCount;
  const tagIds = [...counts.keys()];
  return {
    selectedTagIds: tagIds.filter(isOnAll),
    indeterminateTagIds: tagIds.filter((tagId) => !isOnAll(tagId)),
  };
}
