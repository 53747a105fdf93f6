import type { ValueOf } from 'corvane-interface';
import { createUserIsolatedStorage } from 'corvane-utils/dom';
import { type ReactNode, useMemo } from 'react';
import { getGlobalLocalStateApi, useCoreSDK } from '#web/hooks/index.ts';
import { ExpansionMemoryContext } from '../departments/SelectOptionTree.tsx';

export const ExpandedKeysOfNavTree = {
  Directory: 'directory-nav-tree',
  MailGroup: 'mail-group-nav-tree',
  Contacts: 'contacts-nav-tree',
} as const;

const flags = getGlobalLocalStateApi();

/** The tree nodes inside open as the user left them, on this device. */
export function RememberedExpansion({
  name,
  children,
}: {
  name: ValueOf<typeof ExpandedKeysOfNavTree>;
  children: ReactNode;
}) {
  const { accountId } = useCoreSDK();
  const memory = useMemo(() => {
    const keyOf = (nodeKey: string) => `${name}/${accountId}/${nodeKey}`;
    const heights = createUserIsolatedStorage({ userId: accountId, appId: name });
    return {
      isToggled: (nodeKey: string) => Boolean(flags.get(keyOf(nodeKey))),
      setToggled: (nodeKey: string, isToggled: boolean) => flags.set(keyOf(nodeKey), isToggled),
      getHeight(nodeKey: string) {
        const height = heights.getItem(nodeKey);
        return height.isOk() && typeof height.value === 'number' ? height.value : 0;
      },
      setHeight: (nodeKey: string, height: number) => heights.setItem(nodeKey, height),
    };
  }, [name, accountId]);
  return <ExpansionMemoryContext value={memory}>{children}</ExpansionMemoryContext>;
}
