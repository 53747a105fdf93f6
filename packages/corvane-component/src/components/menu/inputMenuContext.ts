import { createContext, useContext } from 'react';

/** What a dropdown that may hold input panels offers to the menu in its popup. */
export interface InputMenuControl {
  /** The keys of the open submenus. */
  openKeys: string[];
  /** Takes the keys that a menu wants open; returns those that it gets, or nothing when refused. */
  onOpenChange: (keys: string[]) => string[] | undefined;
  /** Closes the dropdown; after Escape its trigger gets the focus back. */
  close: (isByEscape?: boolean) => void;
  /** Names the panel that a user is typing in. */
  activatePanel: (panel: Element | undefined) => void;
}

export const InputMenuContext = createContext<InputMenuControl | undefined>(undefined);

/** The control of the dropdown around, if there is one. */
export const useInputMenu = () => useContext(InputMenuContext);
