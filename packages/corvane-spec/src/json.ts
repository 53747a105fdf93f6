import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';

/** Reads a JSON text. */
export function jsonParse(text: string): EitherResult<unknown> {
  try {
    return ok(JSON.parse(text) as unknown);
  } catch (cause) {
    return err({
      code: GlobalErrCode.JSON_PARSE_SYNTAX_ERROR,
      reason: cause instanceof Error ? cause.message : `JSON.parse failed. Input: [${cut(text)}].`,
      cause,
    });
  }
}

/** Writes a value as JSON; one that JSON has no form for, such as a function, returns no text. */
export function jsonStringify(
  value: unknown,
  replacer?: ((this: unknown, key: string, value: unknown) => unknown) | (string | number)[] | null,
  indentation?: string | number,
): EitherResult<string | undefined> {
  try {
    // Two calls, because the writer's two forms are typed apart; neither type tells of no text.
    const text: string | undefined =
      typeof replacer === 'function'
        ? JSON.stringify(value, replacer, indentation)
        : JSON.stringify(value, replacer, indentation);
    return ok(text);
  } catch (cause) {
    return err({
      code: GlobalErrCode.JSON_STRINGIFY_ERROR,
      reason: cause instanceof Error ? cause.message : 'JSON.stringify failed.',
      cause,
    });
  }
}

function cut(text: string): string {
  const limit = 100;
  return text.length > limit ? `${text.slice(0, limit)}...(too long, length:${text.length})` : text;
}
