import type { AppInterface } from './appInterfaceTypes.ts';
import { createHostInterface } from './createHostInterface.tsx';

const app = createHostInterface<AppInterface>(
  'useAppContext must be used within a AppContextProvider',
);

export const AppContextProvider = app.Provider;
export const CrossAccountAppContextProvider = app.CrossAccountProvider;

/** What the host lets a feature open or start. */
export const useApp = app.useApi;

/** The same for one account, or nothing where the host serves a single account. */
export const useAccountAppApi = app.useAccountApi;

export const useGetAccountAppApi = app.useGetAccountApi;
