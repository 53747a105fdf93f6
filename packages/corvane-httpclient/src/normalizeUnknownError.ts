/** The message and, where there is one, the stack of anything that was thrown. */
export function normalizeUnknownError(thrown: unknown): { message: string; stack?: string } {
  if (thrown instanceof Error) return { message: thrown.message, stack: thrown.stack };
  return { message: String(thrown) };
}
