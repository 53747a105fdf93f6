/*
 * Produces complete application interfaces, grouped into mail, calendar, people, settings and
 * quarantine. The hook gathers what needs React, such as the translation, the language and the
 * openers of dialogs and links, and returns a factory that takes just an account id. Operations
 * that need data or services of the account go through `runWithAccountSdk`, while those that only
 * open a tab pass the account id along. The compose, event and popup operations come from their
 * own builders and are spread into the groups.
 */
import { useCallback } from 'react';
import {
  type AppInterface,
  type SettingsPageId,
  useAppLanguage,
  useCoreSDK,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  openCalendarEventDetailTab,
  openCalendarTab,
  openResponseMail,
} from '#web/modules/calendar/index.ts';
import {
  defaultMailTabState,
  mailTabConfig,
  openMailAuditTab,
  openMailDetailTab,
  openMailTab,
} from '#web/modules/mail/index.ts';
import {
  openEditContactTab,
  openMailGroupMemberAuditTab,
  peopleTabConfig,
  useAddAsContact,
} from '#web/modules/people/index.ts';
import { openSearchTab } from '#web/modules/search/index.ts';
import type { PopupWindowApi } from '../popups/createPopupWindowController.ts';
import { usePopupOperations } from '../popups/usePopupOperations.ts';
import { createComposeOperations } from './createComposeOperations.ts';
import { createEventOperations } from './createEventOperations.ts';
import { getQuarantineUrl, useServerViewMailSource } from './serverPages.ts';
import type { RunWithAccountSdk } from './useRunWithAccountSdk.ts';
import type { SharedDialogs } from './useSharedDialogs.tsx';

/**
 * Without a page, or without a menu id in it, the choice of the page is left to whoever implements
 * this.
 */
export type OpenSetting = (page?: { menuId?: SettingsPageId; accountId?: string }) => void;

/** Returns a factory of application interfaces whose every operation acts on the given account. */
export function useCreateAppInterface({
  runWithAccountSdk,
  popupWindowApi,
  openAddContactToFoldersModal,
  openMailRuleEditor,
  openSetting,
  logout,
}: SharedDialogs & {
  runWithAccountSdk: RunWithAccountSdk;
  popupWindowApi: PopupWindowApi;
  openSetting: OpenSetting;
  /**
   * When this is left out, `settings.logout` is undefined, and a caller can test for it to hide
   * its button.
   */
  logout?: (accountId: string) => void;
}): (accountId: string) => AppInterface {
  const { t } = useTranslation();
  const language = useAppLanguage().current.language.key;
  const defaultAccountId = useCoreSDK().accountId;
  const { openLinkExternal } = useUserAgent();
  const viewMailSource = useServerViewMailSource();
  const addAsContact = useAddAsContact({ openAddContactToFoldersModal });
  const createPopupOperations = usePopupOperations(popupWindowApi, runWithAccountSdk);

  // `useAppContextApi` builds its interfaces again whenever this callback changes, so the
  // dependencies should keep their identity between renders.
  return useCallback(
    (accountId) => {
      const withSdk = runWithAccountSdk.bind(undefined, accountId);
      // The tabs that all accounts share name only an account other than the default one.
      const account = accountId === defaultAccountId ? {} : { accountId };
      return {
        mail: {
          ...createComposeOperations({ accountId, runWithAccountSdk, t }),
          ...createPopupOperations(accountId),
          // The account id comes after the item, so it replaces one that the item carries. The
          // default account is named here too, unlike in the shared tabs.
          showMailDetail: (item) => openMailDetailTab({ ...item, accountId }),
          // Without options the tab is only opened and focused, with no state passed. With options
          // the state is built in layers: the defaults, then the account, then the caller's
          // fields, which win. A caller who gives just one field therefore gets the defaults for
          // the rest.
          showMailList(options) {
            if (!options) return openMailTab().focus();
            mailTabConfig.showTab({
              state: { ...defaultMailTabState, ...account, ...options.state },
            });
          },
          // For the default account the last spread is empty, so the search stays as the caller
          // gave it. For another account its id is added or replaced.
          openSearch: (search) => openSearchTab({ ...search, ...account }),
          showAuditList: () => openMailAuditTab(account),
          viewMailSource: (mail) => withSdk((sdk) => viewMailSource(sdk, mail)),
        },
        calendar: {
          ...createEventOperations({ accountId, runWithAccountSdk, popupWindowApi }),
          replyToEventWithMessage: (request) => withSdk((sdk) => openResponseMail(sdk, request, t)),
          showCalendar: () => openCalendarTab(account),
          // Shows the event within the shared calendar tab, whereas the next operation opens a
          // detail tab that names its account in every case.
          showEventDetail: (eventId) => openCalendarTab({ eventId, ...account }),
          openCalendarEventDetailTab: (eventId) =>
            openCalendarEventDetailTab({ eventId, accountId }),
        },
        people: {
          showPeopleList: (list) => peopleTabConfig.showTab({ state: { ...list, accountId } }),
          showMailGroupRequests: ({ email }) => openMailGroupMemberAuditTab({ email, accountId }),
          addAsContact: (contact) =>
            withSdk(({ peopleSDK }) =>
              addAsContact({
                ...contact,
                peopleSDK,
                // Translates the ids of the new contact into the state of the people tab: contact
                // 7 in folder 3 opens list 3 with detail 7.
                onShowContactDetail: ({ contactId: detailId, folderId: listId }) =>
                  peopleTabConfig.showTab({
                    state: { accountId, navType: 'contacts', listId, detailId },
                  }),
              }),
            ),
          editContact: ({ contactId }) => openEditContactTab({ contactId, accountId }),
        },
        settings: {
          // `page` may be undefined, which spreads to nothing. For an account other than the
          // default one, its id overrides the one in `page`.
          openSetting: (page) => openSetting({ ...page, ...account }),
          // The action ignores the SDK. Going through `withSdk` still means that the editor opens
          // only for an available account, and that an error shows otherwise.
          createMailFilterRule: (sender) =>
            withSdk(() => openMailRuleEditor({ accountId, sender })),
          logout: logout && (() => logout(accountId)),
        },
        quarantine: {
          // The endpoint comes from the account's own SDK, so the link leads to the server of that
          // account. Without an address it opens the user's own quarantine.
          openQuarantine: (address) =>
            withSdk(({ accountEndpoint }) =>
              openLinkExternal({ url: getQuarantineUrl(accountEndpoint, language, address) }),
            ),
        },
      };
    },
    [
      runWithAccountSdk,
      popupWindowApi,
      createPopupOperations,
      addAsContact,
      openMailRuleEditor,
      defaultAccountId,
      openSetting,
      logout,
      openLinkExternal,
      viewMailSource,
      language,
      t,
    ],
  );
}
