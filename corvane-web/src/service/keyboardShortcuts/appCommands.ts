/**
 * Names the commands and keeps a registry of handlers for them, separate for each controller that
 * is created. Executing a command calls its handlers one after the other in the order of
 * registration.
 */
export const AppCommand = {
  StartCompose: 'StartCompose',
  ActivateSearch: 'ActivateSearch',
  SendMail: 'SendMail',
  MailListGoToNextItem: 'MailListGoToNextItem',
  MailListGoToPrevItem: 'MailListGoToPrevItem',
} as const;
export type AppCommand = (typeof AppCommand)[keyof typeof AppCommand];

/** What triggered a command. */
export type CommandSource = { type: 'keyboardShortcut'; event: KeyboardEvent };

export type CommandHandler = (source: CommandSource) => void;

/** The handlers that the features on screen have registered for each command. */
export function createAppCommandController() {
  const registrations = new Set<{ command: AppCommand; handler: CommandHandler }>();
  // Returns a new array, so a handler that registers or unregisters something doesn't change the
  // run it is called from.
  const registeredFor = (command: AppCommand) =>
    [...registrations].filter((registration) => registration.command === command);

  return {
    /** Returns a function that unregisters this registration only. */
    registerCommand(command: AppCommand, handler: CommandHandler): () => void {
      // The new object is this call's identity: the same handler registered twice runs twice.
      const registration = { command, handler };
      registrations.add(registration);
      return () => void registrations.delete(registration);
    },
    isCommandRegistered: (command: AppCommand) => registeredFor(command).length > 0,
    executeCommand(command: AppCommand, source: CommandSource): void {
      for (const { handler } of registeredFor(command)) handler(source);
    },
  };
}
