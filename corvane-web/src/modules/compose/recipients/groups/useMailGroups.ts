/*
 * Tells which addresses of a recipient field are mail groups and replaces a group with its members
 * on request. A lazy batch resolver passes the addresses to a directory lookup that marks each
 * key. Expansion loads the members and then writes them to the list, or shows an error or a
 * warning.
 */
import type { MailboxesComboboxHandle } from 'corvane-component';
import { MaxMailGroupMembersNumberPerPage } from 'corvane-core-sdk';
import { RecipientTypeConst } from 'corvane-interface';
import { emailKey } from 'corvane-spec';
import { type RefObject, useRef, useState } from 'react';
import { useCoreSDK, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useLazyBatchResolver } from '../useLazyBatchResolver.ts';
import type { RecipientList } from '../useRecipientList.ts';
import {
  collectMailGroupMembers,
  MaxExpandMailGroupMembers,
  replaceGroupWithMembers,
} from './groupMembers.ts';

/** Finds the mail groups among a field's addresses, and replaces one with its members on request. */
export function useMailGroups(
  addresses: readonly string[],
  list: RecipientList,
  combobox: RefObject<MailboxesComboboxHandle | null>,
) {
  const { t } = useTranslation();
  const { peopleSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const showError = useShowError();
  // Holds the running expansions at once, while the state below is a copy for rendering.
  const expandingGroupsRef = useRef(new Set<string>());
  const [expanding, setExpanding] = useState<ReadonlySet<string>>(new Set());

  async function lookupMailGroup(keys: string[]) {
    const found = await peopleSDK.resolveRecipients(keys.map((email) => ({ email })));
    // Undefined sets a failed lookup apart from a map in which no key is a group.
    if (found.isErr()) return undefined;
    const kinds = new Map<string, string>();
    for (const { email, displayEmail, type } of found.value.dataList ?? []) {
      // Both addresses of an entry are indexed, so a key matches whichever of the two it holds.
      for (const address of [email, displayEmail]) if (address) kinds.set(emailKey(address), type);
    }
    const isGroup = (key: string) => kinds.get(emailKey(key)) === RecipientTypeConst.MailGroup;
    return new Map(keys.map((key) => [key, isGroup(key)]));
  }

  async function replaceGroup(address: string) {
    const length = MaxMailGroupMembersNumberPerPage;
    const outcome = await collectMailGroupMembers(
      (offset) => peopleSDK.getMailGroupMembers({ address, offset, length }),
      MaxExpandMailGroupMembers,
    );
    if (outcome.kind === 'ok') {
      // The list is read after the members have loaded, so edits made meanwhile are kept. If the
      // group was removed in that time, no members are inserted.
      list.write(replaceGroupWithMembers(list.valueRef.current, address, outcome.members));
    } else if (outcome.kind === 'error') {
      showError(outcome.error, 'compose.recipient.expandMailGroup.error');
    } else {
      void message.warning(t(`compose.recipient.expandMailGroup.${outcome.kind}`));
    }
  }

  function expand(address: string): void {
    const key = emailKey(address);
    const running = expandingGroupsRef.current;
    // A second click before the next render would still see the old state, so the ref is checked.
    if (running.has(key)) return;
    // The set is copied because React skips an update that passes the same reference.
    setExpanding(new Set(running.add(key)));
    const run = () => replaceGroup(address);
    void (combobox.current?.suppressBlurWhile(run) ?? run()).finally(() => {
      running.delete(key);
      setExpanding(new Set(running));
    });
  }

  return {
    isMailGroup: useLazyBatchResolver({
      keys: addresses,
      scope: peopleSDK,
      resolve: lookupMailGroup,
    }),
    isExpanding: (address: string) => expanding.has(emailKey(address)),
    expand,
  };
}
