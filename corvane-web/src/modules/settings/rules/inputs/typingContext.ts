import { createContext } from 'react';

/** The `noteTyping` of a rule editor's form, for the fields in it. */
export const TypingContext = createContext<(enter: (() => void) | undefined) => void>(
  () => undefined,
);
