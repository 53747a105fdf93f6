/** Freezes a value and what it holds; stops wherever something is frozen already. */
export function deepFreeze<T>(value: T): T {
  if (typeof value !== 'object' || value === null || Object.isFrozen(value)) return value;
  if (Array.isArray(value)) {
    for (const item of value) deepFreeze(item);
  } else {
    for (const name of Object.getOwnPropertyNames(value)) deepFreeze(Reflect.get(value, name));
  }
  return Object.freeze(value);
}

/**
 * A record that never changes. A change is a new record, which shares everything unchanged with the
 * old one. Each concrete kind calls `freeze` at the end of its constructor.
 */
export abstract class ImmutableRecord<Fields extends object> {
  merge(fields: Partial<Fields>): this {
    const Kind = this.constructor as new (fields: Fields) => this;
    return new Kind({ ...(this as unknown as Fields), ...fields });
  }

  set<Name extends keyof Fields>(name: Name, value: Fields[Name]): this {
    return this.merge({ [name]: value } as unknown as Partial<Fields>);
  }

  protected freeze(): void {
    for (const name in this) deepFreeze(this[name]);
    Object.freeze(this);
  }
}

export type Data = Readonly<Record<string, unknown>>;

/** What every `toJSON` takes. */
export interface JsonOptions {
  /** Also writes the keys of nodes and points; without them a tree has structure only. */
  preserveKeys?: boolean;
}

export function isPlainObject(value: unknown): value is Record<string, unknown> {
  if (typeof value !== 'object' || value === null) return false;
  const prototype: unknown = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}

/** For messages about an argument of the wrong kind. */
export function describe(value: unknown): string {
  try {
    return typeof value === 'object' ? JSON.stringify(value) : String(value);
  } catch {
    return Object.prototype.toString.call(value);
  }
}
