import { BridgeFragment, type CallEvent } from 'desktop-bridge';
import type { CurrentWindowContract } from '#common/bridge/currentWindow.ts';
import type { HostWindow } from '../host/index.ts';

/** Lets pages drive their own windows, as their title bars do. */
export function createCurrentWindowFragment({
  onUnsavedDrafts,
  onUnfinishedWork,
  onReadyToQuit,
}: {
  onUnsavedDrafts: (count: number) => void;
  onUnfinishedWork: (text: string) => void;
  onReadyToQuit: () => void;
}) {
  const windows = new Map<number, HostWindow>();

  function ownWindow({ sender }: CallEvent): HostWindow {
    const window = windows.get(sender.id);
    if (!window) throw new Error('The window has closed');
    return window;
  }

  const fragment = new BridgeFragment<CurrentWindowContract>('currentWindow', {
    isMaximized: (event) => ownWindow(event).isMaximized(),
    maximize: (event) => ownWindow(event).maximize(),
    unmaximize: (event) => ownWindow(event).unmaximize(),
    minimize: (event) => ownWindow(event).minimize(),
    close: (event) => ownWindow(event).close(),
    focus: (event) => ownWindow(event).focus(),
    show: (event) => ownWindow(event).show(),
    setUnsavedDraftCount: (_event, count) => onUnsavedDrafts(count),
    setUnfinishedWork: (_event, text) => onUnfinishedWork(text),
    readyToQuit: () => onReadyToQuit(),
  });

  return {
    fragment,

    /** The window that a calling page stands in. */
    get: (id: number): HostWindow | undefined => windows.get(id),

    /** Opens a window to its page, and tells the page when the window is maximised or no longer is. */
    add(window: HostWindow): void {
      windows.set(window.id, window);
      window.on('closed', () => windows.delete(window.id));
      window.on('maximize', () => fragment.sendToWebcontents(window, 'maximize'));
      window.on('unmaximize', () => fragment.sendToWebcontents(window, 'unmaximize'));
    },
  };
}
