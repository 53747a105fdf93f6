/*
 * Provides the directory lookup by text that name completion and correction share. It searches for
 * the text as it stands, retries without a bracketed nickname if nothing was found, and passes the
 * profiles through the recipient filter.
 */
import { filterHollburnRecipients } from 'corvane-core-sdk';
import { useCallback } from 'react';
import { customConfiguration } from '#common/customConfig/index.ts';
import { useCoreSDK, useUserSetting } from '#web/hooks/index.ts';
import { normalizeName } from './matching.ts';
import type { QueryProfiles } from './rows.ts';

/**
 * "Anna Berg(Annie)" captures "Anna Berg"; text without brackets, or with more text after them,
 * doesn't match.
 */
const nameWithNickname = /^([^()]+)\([^()]+\)$/;

export function useQueryProfiles(): QueryProfiles {
  const { peopleSDK } = useCoreSDK();
  const userEmail = useUserSetting('email');
  return useCallback(
    async (text) => {
      const search = (keyword: string) =>
        peopleSDK.getContactsByKeyword({ keyword, accountOnly: true, showAllAliases: true });
      let found = await search(text);
      const bareName = nameWithNickname.exec(normalizeName(text))?.[1];
      // A failed first search isn't retried: its error goes back to the caller.
      if (bareName && found.isOk() && found.value.result.length === 0 && !found.value.hasMore) {
        found = await search(bareName.trim());
      }
      return found.applyOnOk(({ result, hasMore }) => {
        // The filter must judge the address that will be written into the field.
        const profiles = result.map((it) => ({ ...it, displayEmail: it.primaryEmail || it.email }));
        return {
          profiles: filterHollburnRecipients(
            profiles,
            userEmail,
            customConfiguration.affiliatedDomainSuffix,
          ),
          hasMore,
        };
      });
    },
    [peopleSDK, userEmail],
  );
}
