export function isShallowEqual(one: object, other: object): boolean {
  return Object.keys({ ...one, ...other }).every((key) =>
    Object.is(Reflect.get(one, key), Reflect.get(other, key)),
  );
}
