/** How far a move of the application's data has come. */
export type UserDataMigrationState =
  | { step: 'preparing' | 'leaving' }
  | { step: 'copying' | 'verifying'; processedBytes: number; totalBytes: number }
  | { step: 'failed'; code: string };

/** The move of the data directory, for the window that stands while it lasts. */
export interface UserDataMigrationContract {
  methods: {
    getState(): UserDataMigrationState;
    /**
     * Returns the move up, or leaves a failed one: the application opens with its data in place.
     */
    leave(): void;
  };
  events: { stateChanged: [state: UserDataMigrationState] };
}
