import { observable } from 'corvane-utils';
import type { ReactNode } from 'react';

export type Placement = 'topRight' | 'bottomRight' | 'bottomLeft' | 'topLeft';
export type Offset = { x: number; y: number };

export interface PopupWindowEntry {
  key: string;
  accountId: string;
  /** What the window shows. Another model under an open key gets a window of its own. */
  model?: object;
  initialOffset: Offset;
  placement: Placement;
  renderContent: (controls: { close: () => void; minimize: () => void }) => ReactNode;
  renderMinimized: (controls: { close: () => void; restore: () => void }) => ReactNode;
  onClosed?: () => void;
}

export interface PopupWindow extends PopupWindowEntry {
  id: number;
  /** Higher is further in front. */
  priority: number;
  isMinimized: boolean;
  close: () => void;
  minimize: () => void;
  /** Also brings the window to the front. */
  restore: () => void;
}

/** Keeps a window from hiding another one completely. */
const cascadeStep = 32;

export function createPopupWindowController() {
  const windows = observable<readonly PopupWindow[]>([]);
  let counter = 0;

  function change(id: number, changes: Partial<PopupWindow>) {
    windows.setValue(
      windows.getValue().map((one) => (one.id === id ? { ...one, ...changes } : one)),
    );
  }

  function create(entry: PopupWindowEntry): PopupWindow {
    const id = ++counter;
    const neighbours = windows.getValue().filter((one) => one.placement === entry.placement);
    let { x, y } = entry.initialOffset;
    while (neighbours.some(({ initialOffset }) => initialOffset.x === x)) x += cascadeStep;
    return {
      ...entry,
      id,
      initialOffset: { x, y },
      priority: id,
      isMinimized: false,
      minimize: () => change(id, { isMinimized: true }),
      restore: () => change(id, { isMinimized: false, priority: ++counter }),
      close() {
        const current = windows.getValue();
        if (!current.some((one) => one.id === id)) return;
        windows.setValue(current.filter((one) => one.id !== id));
        entry.onClosed?.();
      },
    };
  }

  return {
    windows,
    /** Opens a window, or brings the open one with the same key and model to the front. */
    add(entry: PopupWindowEntry): Pick<PopupWindow, 'close' | 'restore'> {
      const open = windows
        .getValue()
        .find(({ key, model }) => key === entry.key && model === entry.model);
      const popup = open ?? create(entry);
      if (open) open.restore();
      else windows.setValue([...windows.getValue(), popup]);
      return popup;
    },
    /** Closes the windows of accounts that aren't listed. */
    keepAccounts(accountIds: readonly string[]) {
      for (const popup of windows.getValue()) {
        if (!accountIds.includes(popup.accountId)) popup.close();
      }
    },
    closeAll() {
      for (const popup of windows.getValue()) popup.close();
    },
  };
}

export type PopupWindowApi = ReturnType<typeof createPopupWindowController>;
