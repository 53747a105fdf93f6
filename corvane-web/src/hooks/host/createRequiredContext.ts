import { createContext, type Provider, useContext } from 'react';

/** Creates a context that a host provides; reading it without a provider throws the message. */
export function createRequiredContext<T extends object>(
  missingMessage: string,
): {
  Provider: Provider<T | undefined>;
  useValue: () => T;
  /** For callers that also work without a provider. */
  useOptionalValue: () => T | undefined;
} {
  const Context = createContext<T | undefined>(undefined);
  return {
    Provider: Context,
    useValue() {
      const value = useContext(Context);
      if (!value) throw new Error(missingMessage);
      return value;
    },
    useOptionalValue: () => useContext(Context),
  };
}
