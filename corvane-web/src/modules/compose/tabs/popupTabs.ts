import { observable } from 'corvane-utils';
import type { CoreSDK } from '#web/hooks/index.ts';
import { readAccountPath, type TabSnapshot, toTabLocation } from '#web/service/tabs/index.ts';
import {
  type ComposeTabState,
  canRestoreComposeTab,
  composeTabConfig,
  readComposeTabState,
  serializeComposeTab,
} from './composeTabConfig.ts';
import { type ComposeWindow, holdsDraft, holdsLocalDraft } from './composeWindows.ts';

const states = observable<ReadonlyMap<ComposeWindow, ComposeTabState>>(new Map());
let restored: TabSnapshot['tabInfos'] = [];

/** Mails in popup windows open in tabs when the application starts again. */
export const popupTabs = {
  subscribe: states.subscribe,

  getSnapshots: (): TabSnapshot['tabInfos'] =>
    [...states.getValue()]
      .filter(([popup, state]) => canRestoreComposeTab(popup, state))
      .map(([popup, state]) => ({
        moduleType: composeTabConfig.moduleType,
        location: toTabLocation(serializeComposeTab(popup, state)),
        isFocused: false,
        isPopup: true,
      })),

  /** Call it with the snapshot from which the tabs were restored. */
  noteRestored(snapshot: TabSnapshot | undefined): void {
    restored = snapshot?.tabInfos.filter(({ isPopup }) => isPopup) ?? [];
  },

  /** Finds the tabs of an account's mails that were in popup windows when the application ended. */
  findRestored(sdk: CoreSDK) {
    const { accountId } = sdk;
    return restored.flatMap(({ location }) => {
      if (readAccountPath(location.pathname).accountId !== accountId) return [];
      const { draftMailId = '', localDraftId } = readComposeTabState(location);
      const tab = composeTabConfig.findTabByProps(
        localDraftId ? holdsLocalDraft(accountId, localDraftId) : holdsDraft(sdk, draftMailId),
      );
      return tab ? [{ tab, draftMailId, localDraftId }] : [];
    });
  },

  set(popup: ComposeWindow, state: ComposeTabState): void {
    states.setValue(new Map(states.getValue()).set(popup, state));
  },

  remove(popup: ComposeWindow): void {
    states.setValue(new Map([...states.getValue()].filter(([other]) => other !== popup)));
  },
};
