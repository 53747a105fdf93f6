/*
 * Holds the title and menu apart from the icon, so both can be set while no tray exists. The next
 * createTray hands them to the new icon.
 */
import type { HostMenuItem } from '../host/index.ts';
import { CustomTray, type TrayOptions } from './CustomTray.ts';

/** Shows and removes the tray icon; its title and menu outlive it. */
export class TrayManager {
  #options: TrayOptions;
  #tray: CustomTray | undefined;
  #title = '';

  constructor(options: TrayOptions) {
    this.#options = options;
  }

  get hasTray(): boolean {
    return this.#tray !== undefined;
  }

  createTray(): void {
    if (this.#tray) return;
    this.#tray = new CustomTray(this.#options);
    // The title is not among the options, so it has to be applied separately; the menu arrives
    // through them.
    this.#tray.setTitle(this.#title);
  }

  destoryTray(): void {
    if (this.#tray && !this.#tray.isDestroyed()) this.#tray.destroy();
    this.#tray = undefined;
  }

  setTitle(text: string): void {
    this.#title = text;
    this.#tray?.setTitle(text);
  }

  setMenu(template: readonly HostMenuItem[]): void {
    // Copied rather than changed, because the object belongs to the caller.
    this.#options = { ...this.#options, template };
    this.#tray?.setMenu(template);
  }

  refreshToolTip(): void {
    this.#tray?.refreshToolTip();
  }
}
