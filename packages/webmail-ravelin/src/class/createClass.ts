import { BaseObject, type Mixin } from './BaseObject.ts';

// biome-ignore lint/suspicious/noExplicitAny: a class can only add members to its base this way.
type Constructor<Instance> = new (...args: any[]) => Instance;

// biome-ignore lint/suspicious/noExplicitAny: `never` and `unknown` would refuse most hosts.
type AnyMixin = Mixin<any, any>;

type ToIntersection<Union> = (Union extends unknown ? (one: Union) => void : never) extends (
  all: infer All,
) => void
  ? All
  : never;

type MembersOf<Mixins extends readonly AnyMixin[]> = [] extends Mixins
  ? object
  : ToIntersection<Mixins[number]['members']>;

type HostOf<Mixins extends readonly AnyMixin[]> = [] extends Mixins
  ? object
  : ToIntersection<
      Mixins[number] extends infer One
        ? One extends Mixin<object, infer Host>
          ? Host
          : never
        : never
    >;

/** Refuses mixins that need members which neither the parent class nor another mixin has. */
type Fitting<Parent extends typeof BaseObject, Mixins extends readonly AnyMixin[]> =
  InstanceType<Parent> & MembersOf<Mixins> extends HostOf<Mixins>
    ? unknown
    : { missingMembers: HostOf<Mixins> };

/**
 * The base of a kit class with mixins:
 *
 *     class Menu extends createClass({ Extends: Component, Implements: [Position] }) { … }
 *
 * The class's own members win over those of its mixins, and so do those that a parent class
 * defines. Of two mixins with a member of the same name, the later one wins.
 */
export function createClass<
  Parent extends typeof BaseObject = typeof BaseObject,
  const Mixins extends readonly AnyMixin[] = [],
>(
  options: { Extends?: Parent; Implements?: Mixins } & Fitting<Parent, Mixins>,
): Parent & Constructor<MembersOf<Mixins>> {
  const parent: typeof BaseObject = options.Extends ?? BaseObject;
  const added = (options.Implements ?? []).filter((mixin) => !parent.mixins.includes(mixin));

  class WithMixins extends parent {
    static override mixins = [...parent.mixins, ...added];
  }
  mixinLayers.add(WithMixins.prototype);
  for (const { members } of added) {
    for (const [name, member] of Object.entries(members)) {
      if (isDefinedByClass(parent.prototype, name)) continue;
      Object.defineProperty(WithMixins.prototype, name, {
        value: member,
        writable: true,
        configurable: true,
      });
    }
  }
  return WithMixins as unknown as Parent & Constructor<MembersOf<Mixins>>;
}

const mixinLayers = new WeakSet<object>();

function isDefinedByClass(prototype: object, name: string): boolean {
  for (let level = prototype; level !== Object.prototype; level = Object.getPrototypeOf(level)) {
    if (Object.hasOwn(level, name) && !mixinLayers.has(level)) return true;
  }
  return false;
}
