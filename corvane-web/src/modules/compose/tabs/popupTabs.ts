import { observable } from 'corvane-utils';
import { type TabSnapshot, toTabLocation } from '#web/service/tabs/index.ts';
import {
  type ComposeTabState,
  canRestoreComposeTab,
  composeTabConfig,
  serializeComposeTab,
} from './composeTabConfig.ts';
import type { ComposeWindow } from './composeWindows.ts';

const states = observable<ReadonlyMap<ComposeWindow, ComposeTabState>>(new Map());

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
        needsNotice: true,
      })),

  set(popup: ComposeWindow, state: ComposeTabState): void {
    states.setValue(new Map(states.getValue()).set(popup, state));
  },

  remove(popup: ComposeWindow): void {
    states.setValue(new Map([...states.getValue()].filter(([other]) => other !== popup)));
  },
};
