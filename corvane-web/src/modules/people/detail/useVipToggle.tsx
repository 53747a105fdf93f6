import { AddFavIcon, StyledRemoveFavIcon } from 'corvane-component';
import type { MouseEvent } from 'react';
import { useCoreSDK, useSavedChoice, useShowError } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

/** The button that makes someone a VIP contact, or takes that back. It shows a press at once. */
export function useVipToggle(email: string, isVip: boolean) {
  const { t } = useTranslation();
  const { peopleSDK } = useCoreSDK();
  const showError = useShowError();
  // The view may show somebody else before the change is saved.
  const [chosen, choose] = useSavedChoice({ email, isVip }, async (choice) => {
    const change = choice.isVip ? peopleSDK.addVipContact : peopleSDK.removeVipContacts;
    const changed = await change({ emails: [choice.email] });
    if (changed.isErr()) return showError(changed.value, 'misctext.sendRequestFailed');
    // The list that `isVip` comes from is loading again.
    await peopleSDK.getAllVipContactList();
  });
  const isOn = chosen.email === email ? chosen.isVip : isVip;
  return {
    title: t(isOn ? 'people.vip.remove' : 'people.vip.add'),
    icon: isOn ? <StyledRemoveFavIcon size={16} /> : <AddFavIcon size={16} />,
    onClick(event: MouseEvent) {
      // By the second click of a double click, the button has the opposite command.
      if (event.detail <= 1) choose({ email, isVip: !isOn });
    },
  };
}
