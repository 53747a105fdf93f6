/** Libraries that look for files of their own beside them, so that they can't be bundled. */
export const runtimeLibraries = ['better-sqlite3', '@napi-rs/keyring', 'x11', 'dbus-native'];
