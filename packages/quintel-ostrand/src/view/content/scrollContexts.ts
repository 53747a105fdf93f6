import { createContext } from 'react';
import type { ScrollTarget } from '../dom/scrolling.ts';

/** What scrolls the editor. */
export const ScrollableContainerContext = createContext<ScrollTarget | null>(null);
/** What is scrolled there. */
export const ScrollableContentContext = createContext<Element | null>(null);
