import type { DesktopHost, HostMenuItem, HostTray, HostTrayEvents } from '../host/index.ts';

export interface TrayOptions {
  host: Pick<DesktopHost, 'createTray'>;
  image: string;
  template?: readonly HostMenuItem[];
  onClick?: HostTrayEvents['click'];
  onRightClick?: HostTrayEvents['rightClick'];
  /** The icon has appeared on a panel, or left it. */
  onShownChanged?: HostTrayEvents['shownChanged'];
  getToolTip?: () => string;
  /** Registers a listener, and returns the function that removes it. */
  onLanguageChanged?: (listener: () => void) => () => void;
}

/** A tray icon whose tooltip follows the language. */
export class CustomTray {
  readonly #tray: HostTray;
  readonly #getToolTip: TrayOptions['getToolTip'];
  readonly #stopFollowingLanguage: (() => void) | undefined;

  constructor(options: TrayOptions) {
    const { template, onClick, onRightClick, onShownChanged } = options;
    this.#tray = options.host.createTray(options.image);
    this.#getToolTip = options.getToolTip;
    if (template) this.setMenu(template);
    if (onClick) this.#tray.on('click', onClick);
    if (onRightClick) this.#tray.on('rightClick', onRightClick);
    if (onShownChanged) this.#tray.on('shownChanged', onShownChanged);
    this.refreshToolTip();
    this.#stopFollowingLanguage = options.onLanguageChanged?.(() => this.refreshToolTip());
  }

  setMenu(template: readonly HostMenuItem[]): void {
    this.#tray.setMenu(template);
  }

  /** The text beside the icon, on macOS. */
  setTitle(text: string): void {
    this.#tray.setTitle(text);
  }

  refreshToolTip(): void {
    if (this.#getToolTip) this.#tray.setToolTip(this.#getToolTip());
  }

  destroy(): void {
    this.#stopFollowingLanguage?.();
    this.#tray.destroy();
  }

  isDestroyed(): boolean {
    return this.#tray.isDestroyed;
  }
}
