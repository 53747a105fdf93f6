/** The main window's size once a user is signed in. */
export const homePageSize = { width: 1280, height: 1024 } as const;
