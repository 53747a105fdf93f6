import type { HostWindow } from '../host/index.ts';

/** Lets the main process alone decide which page stands in a window: a link in it opens elsewhere. */
export function openLinksElsewhere(window: HostWindow, openLink: (url: string) => void): void {
  window.on('openWindow', openLink);
  window.on('navigate', (url) => {
    openLink(url);
    return false;
  });
}
