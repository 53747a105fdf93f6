/** The message of whatever was thrown. */
export function messageOf(exception: unknown): string {
  return exception instanceof Error ? exception.message : String(exception);
}

export function isMissingFile(exception: unknown): boolean {
  return exception instanceof Error && 'code' in exception && exception.code === 'ENOENT';
}
