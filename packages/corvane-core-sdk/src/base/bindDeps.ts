type Operations<Deps> = Record<string, (deps: Deps, ...args: never[]) => unknown>;

export type Bound<Ops> = {
  [Name in keyof Ops]: Ops[Name] extends (deps: never, ...args: infer Args) => infer Result
    ? (...args: Args) => Result
    : never;
};

/** Binds the first argument of each operation, so that views pass only its parameters. */
export function bindDeps<Deps, Ops extends Operations<Deps>>(
  deps: Deps,
  operations: Ops,
): Bound<Ops> {
  return Object.fromEntries(
    Object.entries(operations).map(([name, operation]) => [
      name,
      (...args: never[]) => operation(deps, ...args),
    ]),
  ) as Bound<Ops>;
}
