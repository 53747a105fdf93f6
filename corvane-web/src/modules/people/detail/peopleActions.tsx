import { UnReadFolderIcon } from 'corvane-component';
import type { ContactFolder } from 'corvane-core-sdk';
import { isSameEmail, type Person } from 'corvane-spec';
import type { IconButtonGroupItem } from '#web/components/index.ts';
import {
  type MenuAction,
  succeeded,
  useApp,
  useCoreSDK,
  useShowError,
  useUserAgent,
  useWhileBusy,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useVipContactList } from '../data/listHooks.ts';
import { useVipToggle } from './useVipToggle.tsx';

export function useComposeMailToRecipientsAction({ to }: { to: Person[] }): MenuAction {
  const { t } = useTranslation();
  const { startCompose } = useApp().mail;
  const title = t('people.action.send.mail');
  if (!startCompose || to.length === 0) return { title };
  return {
    title,
    async action() {
      startCompose({ to });
      return succeeded;
    },
  };
}

/** The buttons that every detail starts with, as far as they apply: VIP, then a new mail. */
export function useAddressActions({
  displayEmail: email,
  displayName: name,
}: {
  displayEmail?: string;
  displayName?: string;
}): IconButtonGroupItem[] {
  const { contactList: vips } = useVipContactList();
  const compose = useComposeMailToRecipientsAction({ to: email && name ? [{ name, email }] : [] });
  const isVip = vips.some((vip) => isSameEmail(vip.displayEmail, email));
  const vipAction = { ...useVipToggle(email ?? '', isVip), tooltipPlacement: 'top' } as const;
  if (!email) return [];
  const { title, action } = compose;
  if (!action) return [vipAction];
  const icon = <UnReadFolderIcon size={16} />;
  return [vipAction, { title, icon, tooltipPlacement: 'top', onClick: () => action() }];
}

type DeletedContact = { id: string; displayName?: string; displayEmail?: string };

/**
 * Returns a function that asks, deletes, and resolves to whether the contacts are gone. It takes the
 * folders that they are in, as the owner and all users of a shared one lose them too.
 */
export function useDeleteContacts() {
  const { t } = useTranslation();
  const { peopleSDK } = useCoreSDK();
  const { confirm, message } = useUserAgent();
  const showError = useShowError();
  const whileBusy = useWhileBusy();
  return async (
    contacts: readonly DeletedContact[],
    folders: readonly (ContactFolder | undefined)[],
  ) => {
    const contactIds = contacts.map(({ id }) => id);
    const [{ displayName, displayEmail } = {}] = contacts;
    const name = displayName || displayEmail;
    const shared = folders.find((folder) => folder?.isShared);
    const { isConfirmed } = await confirm({
      title: t('misctext.prompt'),
      content: (
        <>
          <div>
            {contacts.length === 1 && name
              ? t('people.contacts.delete.named', { name })
              : t('people.contacts.delete.prompt', { count: contacts.length })}
          </div>
          {shared && t('people.contacts.delete.shared', { name: shared.name })}
        </>
      ),
      okText: t('misctext.delete'),
      isDestructive: true,
    });
    if (!isConfirmed) return false;
    const removed = await whileBusy(
      t('misctext.delete'),
      peopleSDK.removePersonalContacts({ contactIds }),
    );
    if (removed.isErr()) showError(removed.value, 'misctext.deleteFailure');
    else void message.success(t('misctext.deleteSuccess'));
    return removed.isOk();
  };
}
