/*
 * Checks the order in which an instance is set up and disposed, whose member wins, and how
 * `extend` treats missing values. The classes and the mixin write to the shared `steps`, so the
 * test empties it before each phase it measures.
 */
import { expect, test } from 'vitest';
import { BaseObject } from './BaseObject.ts';
import { createClass } from './createClass.ts';
import { extend } from './extend.ts';
import { createMixin } from './Mixin.ts';

const steps: string[] = [];

const Named = createMixin<{ describe(): string; getName(): string }>({
  mixinName: 'Named',
  initialize() {
    // `getName` is already the subclass's here, because the class's own member hides the mixin's:
    // the step reads `mixin subclass`.
    steps.push(`mixin ${this.getName()}`);
  },
  dispose() {
    steps.push('mixin dispose');
  },
  members: { describe: () => 'mixin', getName: () => 'mixin' },
});

class Parent extends BaseObject {
  declare cfg_size: number;

  constructor(config: { cfg_size?: number }) {
    // `extend` fills the given object itself, so the default of 1 also appears in the caller's
    // `config`.
    super(extend(config, { cfg_size: 1 }));
  }

  override initialize(config: object): void {
    super.initialize(config);
    steps.push(`parent ${this.cfg_size}`);
  }

  describe(): string {
    return 'parent';
  }
}

class Subclass extends createClass({ Extends: Parent, Implements: [Named] }) {
  override initialize(config: object): void {
    super.initialize(config);
    steps.push('subclass');
  }

  override afterInitialize(): void {
    steps.push('after');
  }

  override getName(): string {
    return 'subclass';
  }

  override dispose(): void {
    steps.push('dispose');
    super.dispose();
  }
}

/**
 * `Named` comes with `Subclass` already, so `createClass` leaves it out and its `initialize` runs
 * once.
 */
class Sub2 extends createClass({ Extends: Subclass, Implements: [Named] }) {}

test('sets up the classes, then the mixins, then calls afterInitialize; disposes once', () => {
  steps.length = 0;
  const config = {};
  const object = new Sub2(config);
  expect(steps).toEqual(['parent 1', 'subclass', 'mixin subclass', 'after']);
  expect(config).toEqual({ cfg_size: 1 });
  expect(object.describe()).toBe('parent');

  steps.length = 0;
  object.dispose();
  // The first call put an empty `dispose` on the instance, so not even the subclass's step is
  // added again.
  object.dispose();
  expect(steps).toEqual(['dispose', 'mixin dispose']);
  expect(object).toMatchObject({ cfg_size: null, objectDisposed: true });
});

test('refuses a field that would reset what initialize has set', () => {
  class Wrong extends BaseObject {
    /**
     * `initialize` sets `items` and the constructor makes it non-configurable, so defining this
     * field afterwards throws.
     */
    items: string[] = [];

    override initialize(config: object): void {
      super.initialize(config);
      this.items = ['first'];
    }
  }
  expect(() => new Wrong()).toThrow(TypeError);
});

test('extend fills what is missing and never copies undefined', () => {
  const target = { kept: 1, none: null, missing: undefined };
  const source = { kept: 2, none: 2, missing: 2, unset: undefined };
  expect(extend(target, source)).toBe(target);
  expect(target).toEqual({ kept: 1, none: null, missing: 2 });
  expect(extend({ kept: 1 }, { kept: 2, other: undefined }, true)).toEqual({ kept: 2 });
  expect(extend({ kept: 1 }, { kept: undefined }, true)).toEqual({ kept: 1 });
  expect(extend(undefined, { first: 1 })).toEqual({ first: 1 });
});
