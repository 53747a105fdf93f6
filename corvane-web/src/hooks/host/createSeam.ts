import { createContext, type Provider, useContext } from 'react';

/**
 * Makes a value that a host gives to everything below its provider; reading it where no host gave
 * one is a programming error and throws the message.
 */
export function createSeam<T extends object>(
  missingMessage: string,
): { Provider: Provider<T | undefined>; useValue: () => T } {
  const Context = createContext<T | undefined>(undefined);
  return {
    Provider: Context,
    useValue() {
      const value = useContext(Context);
      if (!value) throw new Error(missingMessage);
      return value;
    },
  };
}
