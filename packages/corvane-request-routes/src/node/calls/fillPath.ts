import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';

/** The ids that stand in a path, by their names in the pattern. */
export type PathIds = Readonly<Record<string, string>>;

/** Puts ids into a path pattern such as "v2/groups/{email}". */
export function fillPath(
  pattern: string,
  ids: PathIds,
  escapeId: (id: string) => string = encodeURIComponent,
): EitherResult<string> {
  const names = Array.from(pattern.matchAll(/\{(\w+)\}/g), ([, name = '']) => name);
  const unfit = names.find((name) => !isFit(ids[name]));
  if (unfit !== undefined) {
    const reason = `the parameter ${unfit} does not fit into the path ${pattern}`;
    return err({ code: GlobalErrCode.REQUEST_PARAM_ERROR, reason });
  }
  return ok(pattern.replace(/\{(\w+)\}/g, (_, name) => escapeId(`${ids[name]}`.toWellFormed())));
}

/** Escapes only what a path segment can't hold, so that an ordinary id stays as it is. */
export function escapeIllegalCharacters(id: string): string {
  return encodeURI(id).replace(/[/?#]/g, encodeURIComponent);
}

/** Dots alone would lead to another folder of the path, escaped or not. */
function isFit(id: string | undefined): boolean {
  return id !== undefined && !/^\.{0,2}$/.test(id);
}
