/*
 * Builds the part of the controller's store that holds the current theme and the function to
 * change it. Themes are found by key in the configured list, and the first match wins.
 */
import type { Plugin } from './Plugin.ts';
import type { GetState, SetState } from './StateMachine.ts';

export interface Theme {
  readonly key: string;
}

export interface ThemeConfig<Kind extends Theme = Theme> {
  /** The key of the theme to begin with. */
  theme: string;
  themes: readonly Kind[];
}

export interface ThemeSlice<Kind extends Theme = Theme> {
  theme: Kind;
  change: (key: string) => void;
}

declare module './StateMachine.ts' {
  interface ControllerState {
    /**
     * Optional, because the slice exists only where a plugin sets it up.
     */
    theme?: ThemeSlice;
  }
}

export function createInitControllerStore<Kind extends Theme>(config: ThemeConfig<Kind>) {
  const findTheme = (key: string): Kind => {
    const theme = config.themes.find((each) => each.key === key);
    if (!theme) throw new Error(`theme not found: ${key}`);
    return theme;
  };
  return (set: SetState, get: GetState): { theme: ThemeSlice<Kind> } => {
    const change = (key: string) => {
      // The lookup comes before `set`, so an unknown key throws and leaves the state as it was.
      const theme = findTheme(key);
      // The new theme is spread last to win over the current slice, whose other fields are kept.
      set({ theme: { change, ...get().theme, theme } });
    };
    return { theme: { theme: findTheme(config.theme), change } };
  };
}

/** Keeps the current theme in the controller's store, where views select it. */
export const createThemePlugin = (config: ThemeConfig): Plugin => ({
  key: 'ostrand:theme',
  models: [],
  initControllerStore: createInitControllerStore(config),
});
