/*
 * Turns typed text into suggestion entries, either contacts or meeting rooms. The contact query
 * first decides between a command, which lists recent recipients or departments, and a directory
 * search, whose results are filtered and then ordered by word start. The room query falls back to
 * contacts when the feature set lacks either room capability. Both hooks return memoised callbacks
 * that the suggestion source depends on.
 */
import { filterHollburnRecipients, type PeopleSDK } from 'corvane-core-sdk';
import { ok } from 'corvane-err-utils';
import { type Person, profileToPerson, toSpellingsPattern } from 'corvane-spec';
import { useCallback } from 'react';
import { customConfiguration } from '#common/customConfig/index.ts';
import { useCoreSDK, useFeatureSet, useUserSetting } from '#web/hooks/index.ts';
import {
  resolveInputToSearchCondition,
  type SearchCondition,
  SearchConditionType,
} from './searchCondition.ts';

export interface SuggestionEntry {
  recipients: {
    email: string;
    displayEmail: string;
    displayName: string;
    avatarAddr?: string;
    departmentId?: string;
  }[];
}

/**
 * Undefined stands for a failed request, an empty array for nothing to suggest.
 */
export type SuggestionQuery = (keyword: string) => Promise<SuggestionEntry[] | undefined>;

/**
 * Enter picks the first, so "an" must list Anneke before Mei Tanaka. The domain doesn't count: colleagues share
 * it.
 */
export function putWordStartsFirst<Item>(
  items: readonly Item[],
  keyword: string,
  toPerson: (item: Item) => Person,
): Item[] {
  // The lookbehind demands that no letter or digit precedes the match, so "an" is found in
  // "Mei-An" but not in "Tanaka". Without the `g` flag, `test` keeps no position between items.
  const wordStart = new RegExp(`(?<![\\p{L}\\p{N}])${toSpellingsPattern(keyword)}`, 'iu');
  const isMatch = (item: Item) => {
    const { name, email } = toPerson(item);
    return wordStart.test(`${name} ${email.split('@', 1)}`);
  };
  // Matches count 1 and others 0, so a match sorts before a non-match. Equal items compare as 0
  // and keep their order, since the sort is stable. The copy leaves the caller's array untouched.
  return [...items].sort((a, b) => Number(isMatch(b)) - Number(isMatch(a)));
}

/**
 * Departments without a group address are left out, as there is nothing to send to. A failure of
 * either request is returned as an error.
 */
async function listDepartmentGroups(peopleSDK: PeopleSDK) {
  const root = await peopleSDK.getRootDepartment();
  if (root.isErr()) return root;
  const departments = await peopleSDK.getSubDepartmentList(root.value.id);
  return departments.applyOnOk((children) =>
    // Enter picks the first, which must not be the whole organisation.
    [...children, root.value].flatMap(({ groupEmail: email, name }) =>
      email ? { email, name } : [],
    ),
  );
}

/** "-p" lists the recent recipients, and "-d" the mail groups of the departments. */
async function runCommand(peopleSDK: PeopleSDK, type: SearchCondition['type']) {
  if (type === SearchConditionType.People) return peopleSDK.getAllRecentRecipientList();
  return type === SearchConditionType.Departments ? listDepartmentGroups(peopleSDK) : ok([]);
}

export function useContactSuggestion(options: {
  accountOnly?: boolean;
  disableCommand?: boolean;
}): SuggestionQuery {
  // The flags are taken out of the object so that the callback depends on their values: callers
  // may pass a new object on each render without getting a new callback.
  const { accountOnly, disableCommand } = options;
  const { peopleSDK } = useCoreSDK();
  const userEmail = useUserSetting('email');
  return useCallback(
    async (text) => {
      const keyword = text.trim();
      if (!keyword) return [];
      // The untrimmed text decides, so "-d" is a command, while " -d" starts with a space and is
      // searched for.
      const { type } = resolveInputToSearchCondition(text);
      if (type !== SearchConditionType.Keyword && !disableCommand) {
        const listed = await runCommand(peopleSDK, type);
        if (listed.isErr()) return undefined;
        return listed.value.map(({ email, name = '' }) => ({
          recipients: [{ email, displayEmail: email, displayName: name }],
        }));
      }
      const found = await peopleSDK.getContactsByKeyword({ keyword, accountOnly });
      if (found.isErr()) return undefined;
      // Frozen accounts are dropped, and the display fields get fallbacks before the filter and
      // the sorting read them.
      const profiles = found.value.result
        .filter(({ accountStatus }) => accountStatus !== 'FREEZE')
        .map((profile) => ({
          ...profile,
          displayEmail: profile.displayEmail || profile.email,
          displayName: profile.displayName || profile.name || '',
        }));
      const allowed = filterHollburnRecipients(
        profiles,
        userEmail,
        customConfiguration.affiliatedDomainSuffix,
      );
      return putWordStartsFirst(allowed, keyword, profileToPerson).map((it) => ({
        recipients: [it],
      }));
    },
    [peopleSDK, userEmail, accountOnly, disableCommand],
  );
}

async function findMeetingRooms(peopleSDK: PeopleSDK, keyword: string) {
  if (keyword) return (await peopleSDK.getSearchMeetingRoomByKeyword(keyword)).searchResult.users;
  const suggested = await peopleSDK.getSuggestionMeetingRoom();
  return suggested.isOk() ? suggested.value.users : undefined;
}

/** Suggests meeting rooms, or contacts where the service can't list rooms. */
export function useMeetingRoomSuggestion(): SuggestionQuery {
  const { peopleSDK } = useCoreSDK();
  const { enableGetMeetingRoomByKeyword, enableGetSuggestionMeetingRoom } = useFeatureSet();
  const queryContacts = useContactSuggestion({ disableCommand: true });
  const queryRooms = useCallback<SuggestionQuery>(
    async (text) => {
      const rooms = await findMeetingRooms(peopleSDK, text.trim());
      return rooms?.map(({ email, name, avatar, departmentIds }) => ({
        recipients: [
          {
            email,
            displayEmail: email,
            displayName: name,
            avatarAddr: avatar?.url,
            departmentId: departmentIds?.[0],
          },
        ],
      }));
    },
    [peopleSDK],
  );
  // Hooks can't be called conditionally, so both queries are prepared and one is chosen here.
  return enableGetMeetingRoomByKeyword && enableGetSuggestionMeetingRoom
    ? queryRooms
    : queryContacts;
}
