import { observable } from 'corvane-utils';
import { createContext } from 'react';

export const createOpenPanel = () => observable<string | undefined>(undefined);

/** The id of the sidebar's open "add" panel. There is at most one, and the frame can close it. */
export const OpenPanelContext = createContext(createOpenPanel());
