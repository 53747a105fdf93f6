/** A command line as text for a log line. The query of a URL can hold a mail or a sign-in code. */
export function argumentsToString(args: readonly string[]): string {
  return JSON.stringify(
    args.map((argument) => argument.replace(/^([a-z][\w.+-]*:[^?#]*)[?#].*$/is, '$1?…')),
  );
}
