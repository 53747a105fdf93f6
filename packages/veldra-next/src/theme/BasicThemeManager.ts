/**
 * Mirrors the system's colour scheme in an attribute of the root element. `init` sets it from the
 * media query, then keeps one listener that rewrites it on each change until `unsubscribe` runs or
 * another `subscribe` replaces it.
 */
export type BasicTheme = 'dark' | 'light';

const rootAttribute = 'data-vlx-theme';

const toTheme = ({ matches }: { matches: boolean }): BasicTheme => (matches ? 'dark' : 'light');

/** Keeps an attribute of the page's root at the system's colour scheme. */
export class BasicThemeManager {
  static #instance: BasicThemeManager | undefined;
  #unsubscribe: (() => void) | undefined;

  static getInstance(): BasicThemeManager {
    BasicThemeManager.#instance ??= new BasicThemeManager();
    return BasicThemeManager.#instance;
  }

  /** Sets the attribute now and whenever the system's scheme changes. */
  init(): BasicTheme {
    const theme = this.getTheme();
    this.setTheme(theme);
    this.subscribe((next) => this.setTheme(next));
    return theme;
  }

  getTheme(): BasicTheme {
    return toTheme(this.#query());
  }

  setTheme(theme: string): void {
    document.documentElement.setAttribute(rootAttribute, theme);
  }

  getCurrentThemeFromRoot(): BasicTheme {
    // A missing attribute or any other text, which `setTheme` accepts, reads as light.
    return document.documentElement.getAttribute(rootAttribute) === 'dark' ? 'dark' : 'light';
  }

  /** Only the latest callback is called. */
  subscribe(callback: (theme: BasicTheme) => void): void {
    // Must come before the new listener is stored, or the former one could no longer be removed.
    this.unsubscribe();
    const query = this.#query();
    const listener = (event: MediaQueryListEvent) => callback(toTheme(event));
    query.addEventListener('change', listener);
    // Removal needs the same query object and the same function, so the closure holds both.
    this.#unsubscribe = () => query.removeEventListener('change', listener);
  }

  unsubscribe(): void {
    this.#unsubscribe?.();
    this.#unsubscribe = undefined;
  }

  #query(): MediaQueryList {
    return matchMedia('(prefers-color-scheme: dark)');
  }
}
