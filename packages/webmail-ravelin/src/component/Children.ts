/*
 * Lets an object own others, find them by id and dispose them along with itself. The list of each
 * owner is kept in a WeakMap outside the object. It comes into being with the first registration,
 * so `getChildren` gives undefined before that and again after disposal.
 */
import { createMixin } from '../class/Mixin.ts';
import { generator } from '../utils/generator.ts';

/** Anything that is disposed with its owner. */
export interface Child {
  componentId?: string;
  getClassId?(): string | undefined;
  resizeComponent?(): void;
  isShown?(): boolean;
  dispose(): void;
}

export interface ChildrenMembers {
  componentId?: string;
  /** Returns the same child. */
  registerChild<One extends Child>(child: One): One;
  getChild(id: string | null | undefined): Child | undefined;
  /** Disposes and returns the child. */
  removeChild(id: string): Child | undefined;
  getClassId(): string | undefined;
  getChildren(): Child[] | undefined;
}

const childrenByOwner = new WeakMap<ChildrenMembers, Child[]>();

export const Children = createMixin<ChildrenMembers>({
  mixinName: 'Children',

  dispose() {
    const children = this.getChildren() ?? [];
    // Detached before the loop, so a child that calls `removeChild` on this owner while it is
    // disposed finds nothing and can't shift the array being walked.
    childrenByOwner.delete(this);
    for (const child of children) child.dispose();
  },

  members: {
    registerChild(child) {
      const children = this.getChildren() ?? [];
      childrenByOwner.set(this, children);
      // An id that the child has already is kept, as with a component, which takes its element's
      // id.
      child.componentId ||= generator.id();
      child.getClassId ??= () => child.componentId;
      children.push(child);
      return child;
    },

    getChild(id) {
      return id ? this.getChildren()?.find((child) => child.componentId === id) : undefined;
    },

    removeChild(id) {
      const child = this.getChild(id);
      if (!child) return undefined;
      child.dispose();
      const children = this.getChildren() ?? [];
      children.splice(children.indexOf(child), 1);
      return child;
    },

    getClassId() {
      return this.componentId;
    },

    getChildren() {
      return childrenByOwner.get(this);
    },
  },
});
