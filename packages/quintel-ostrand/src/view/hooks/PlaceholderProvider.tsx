import { createContext, type ReactNode, useRef } from 'react';

/** A cell, so that another placeholder doesn't render the document again. */
export const ContentPlaceholderContext = createContext<{ readonly current: string }>({
  current: '',
});

interface PlaceholderProviderProps {
  placeholder?: string;
  children: ReactNode;
}

/** Lets node renderers read what the editor shows while it is empty. */
export function PlaceholderProvider({ placeholder = '', children }: PlaceholderProviderProps) {
  const cell = useRef(placeholder);
  cell.current = placeholder;
  return <ContentPlaceholderContext value={cell}>{children}</ContentPlaceholderContext>;
}
