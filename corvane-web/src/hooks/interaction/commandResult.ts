/** False when the command failed or was stopped. It has already told the user why. */
export interface CommandResult {
  isSuccess: boolean;
}

export const succeeded: CommandResult = { isSuccess: true };
export const failed: CommandResult = { isSuccess: false };
