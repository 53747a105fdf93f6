import { type EitherResult, ok } from 'corvane-err-utils';
import { type FolderSyncDependencies, FolderSyncStorage } from './FolderSyncStorage.ts';

interface FolderState {
  storage: FolderSyncStorage;
  /** The first synchronisation of this run, while it is running or once it has succeeded. */
  instance?: Promise<EitherResult<{ snapshotChanged: boolean }>>;
}

export type FolderStates = ReturnType<typeof createFolderStates>;

/** Creates the sync storage of each folder on first use. */
export function createFolderStates(dependencies: FolderSyncDependencies) {
  const states = new Map<string, FolderState>();

  function getFolderState(folderId: string): FolderState {
    const state = states.get(folderId) ?? {
      storage: new FolderSyncStorage(folderId, dependencies),
    };
    states.set(folderId, state);
    return state;
  }

  function initialize(state: FolderState) {
    state.instance ??= state.storage.sync().then((result) => {
      if (result.isErr()) state.instance = undefined;
      return result;
    });
    return state.instance;
  }

  return {
    /** The storage as it is, for reads that must work without the network. */
    peek: (folderId: string) => getFolderState(folderId).storage,

    /** Resolves once the folder has been synchronised at least once in this run. */
    async getSyncInstance(folderId: string): Promise<EitherResult<FolderSyncStorage>> {
      const state = getFolderState(folderId);
      const initialized = await initialize(state);
      return initialized.isErr() ? initialized : ok(state.storage);
    },

    syncFolder(folderId: string) {
      const state = getFolderState(folderId);
      return state.instance ? state.storage.sync() : initialize(state);
    },
  };
}
