/*
 * Builds the document that the page renders out of the value's document and keeps as many of its
 * nodes as it can. Reading `view` collects decorations, injections and composed text from the
 * value and the plug-in hooks, deals them to the children and builds each child's view down to the
 * leaves. The children are then gathered into groups and injected data is added. The last build is
 * remembered, so that the next one patches only children that changed or got other inputs. Caches
 * go by node identity, so nodes must be replaced on an edit and never changed in place.
 */
import isDeepEqual from 'fast-deep-equal';
import {
  type Document,
  Element,
  getChangedChildren,
  Injection,
  type Node,
  Text,
} from '../model/index.ts';
import { insertComposingIntoLeaves, isComposingLeaf } from './composingLeaf.ts';
import { isDevelopment } from './debug.ts';
import type { ChildRange, EngineController } from './Plugin.ts';
import {
  dealToChildren,
  getComposing,
  isEmptyInputs,
  isSameInputs,
  noInputs,
  type ViewInputs,
} from './viewInputs.ts';

declare module './Plugin.ts' {
  interface EngineController {
    /** What the page renders: the document with decorations, composed text and groups. */
    readonly view: Document;
    /** The current view of a node that renders by itself. */
    getView(node: Node, document: Document, recalculates: boolean): ViewOfNode;
    readonly viewTree: ViewTree;
  }
}

/**
 * `node` is the one that `document` has under the same key. If the view has none, the node that
 * was passed in comes back.
 */
export interface ViewOfNode {
  node: Node;
  document: Document;
}

/** The latest view document, and what it was made from. */
interface Build {
  document: Document;
  inputs: ViewInputs;
  /**
   * What each child of the document got, by key. The next build compares its own inputs with these
   * to find the children to build again.
   */
  dealt: ReadonlyMap<string, ViewInputs>;
  /** The children's views, before some of them are gathered into groups. */
  ungrouped: Document;
  /**
   * The same object as `ungrouped` as long as neither grouping nor injecting replaces it. Later
   * steps compare the two to learn whether there is one tree to patch or two.
   */
  view: Document;
}

/** Up to here, an edit replaces single children of the last view instead of the whole list. */
const maxPatches = 200;

/**
 * What the page renders: the document with decorations, composed text, injected data and groups. A
 * node without any of these is its own view, and an edit builds the view of its own block only.
 */
export class ViewTree {
  readonly #controller: EngineController;
  /**
   * The key is the data node and the inputs are those that it was built with. For a text the
   * inputs are just a filler, since its leaves are compared instead.
   */
  readonly #views = new WeakMap<Node, { inputs: ViewInputs; view: Node }>();
  /**
   * Hooks are asked once for each element object. Their answer stays until the element is
   * replaced, so it should depend on nothing but the element.
   */
  readonly #inputsFromHooks = new WeakMap<Element, ViewInputs>();
  /** The keys of blocks whose view is still the document's own node. */
  readonly #neverCalculated = new Set<string>();
  /**
   * Null as long as the view is the document itself.
   */
  #build: Build | null = null;
  #isUpdating = false;
  /** What was handed out last. */
  #view: Document | null = null;

  constructor(controller: EngineController) {
    this.#controller = controller;
  }

  /** What was handed out last, however old it is. */
  get latest(): Document | null {
    return this.#view;
  }

  /** While blocks render by themselves, everything else keeps the view that it has. */
  get view(): Document {
    if (this.#controller.hasHots() && this.#view) return this.#view;
    // A plug-in that is asked about the new view still sees the old one.
    if (this.#isUpdating) return this.#view ?? this.#controller.value.document;
    this.#view = this.#update();
    return this.#view;
  }

  /** The view of a single node that is about to render. */
  getView(node: Node, document: Document, recalculates: boolean): ViewOfNode {
    // A forced or requested recalculation goes past the kept view, except that a request does not
    // count while the pending change is a selection. Otherwise the node is looked up in the kept
    // view while there are hot blocks, and returned as it came when there are none.
    const { hots, pendingType } = this.#controller;
    if (hots.forceRecalculate || (recalculates && pendingType !== 'selection')) {
      return this.recalculateView(node);
    }
    if (!this.#controller.hasHots()) return { node, document };
    const { view } = this;
    return { node: view.getNode(node.key) ?? node, document: view };
  }

  /**
   * Builds even while other blocks are hot. The result becomes the latest view, so later reads of
   * `view` give this newer document.
   */
  recalculateView(node: Node): ViewOfNode {
    const view = this.#update();
    this.#view = view;
    return { node: view.getNode(node.key) ?? node, document: view };
  }

  toView(node: Node, inputs: ViewInputs = noInputs, isVisible = false): Node {
    if (node instanceof Text) return this.toViewText(node, inputs);
    // `isVisible` comes from a parent that is being built, so a visible block is built with all
    // that is nested in it. Composed text is built wherever it is, in sight or not.
    const isBuilt =
      isVisible ||
      !this.#controller.visibility.isOnDemand ||
      inputs.composing ||
      this.#controller.visibility.isNodeVisible(node);
    return isBuilt ? this.toViewElement(node, inputs) : this.#postpone(node, inputs);
  }

  toViewText(text: Text, { decorations, composing }: ViewInputs): Text {
    if (decorations.length === 0 && !composing) return text;
    let leaves = text.getLeaves(decorations);
    // The leaves may hold the composed text already, and inserting it again would show it twice.
    if (composing && !leaves.some(isComposingLeaf)) {
      const { offset, marks } = composing;
      leaves = insertComposingIntoLeaves(leaves, offset, composing.text, { marks }, decorations);
    }
    if (leaves === text.leaves) return text;
    const cached = this.#views.get(text)?.view;
    // Leaves with equal content give back the earlier view, so an unchanged text keeps its
    // identity.
    if (cached instanceof Text && isDeepEqual(cached.leaves, leaves)) return cached;
    const view = text.set('leaves', leaves);
    this.#views.set(text, { inputs: noInputs, view });
    return view;
  }

  toViewElement(element: Element, inputs: ViewInputs): Element {
    // This has to come before the early returns. A block that turns out to need no view would
    // otherwise be due again at every build.
    this.#neverCalculated.delete(element.key);
    if (isEmptyInputs(inputs) && !this.#hasNodeHooks) return element;
    const cached = this.#views.get(element);
    if (cached?.view instanceof Element && isSameInputs(cached.inputs, inputs)) return cached.view;
    const all = this.#addInputsFromHooks(element, inputs);
    const dealt = dealToChildren(this.#controller.value.document, element, all);
    let view = element;
    // With hooks, all children are visited even when nothing was dealt to them, because a plug-in
    // may add something further down.
    if (dealt.size > 0 || this.#hasNodeHooks) {
      const nodes = element.nodes.map((node) =>
        this.toView(node, dealt.get(node.key) ?? noInputs, true),
      );
      // The element is copied only if a child's view differs from the child, so an untouched
      // branch stays the document's own.
      if (nodes.some((node, index) => node !== element.nodes[index])) {
        view = element.set('nodes', nodes);
      }
    }
    view = this.#inject(this.#group(view), all.injections);
    // Stored with the inputs as they came in, without those from hooks, because the lookup above
    // compares them before hooks are asked.
    this.#views.set(element, { inputs, view });
    return view;
  }

  /** What reaches a node of the document from the value and the plug-ins. */
  getInjectedViewData(node: Node): ViewInputs {
    const { document } = this.#controller.value;
    const ancestors = node.key === document.key ? [] : document.getAncestors(node.key);
    if (node.key !== document.key) document.assertParent(node.key);
    const keys = [...ancestors.slice(1).map(({ key }) => key), node.key];
    return ancestors.reduce<ViewInputs>((inputs, ancestor, depth) => {
      const all = this.#addInputsFromHooks(ancestor, inputs);
      return dealToChildren(document, ancestor, all).get(keys[depth] ?? '') ?? noInputs;
    }, this.#getInputsOfValue());
  }

  /** Gathers runs of children under the group nodes that plug-ins return. */
  groupNodes(range: ChildRange, parent: Element, groups: readonly Element[] = []): readonly Node[] {
    const children = (groups.at(-1) ?? parent).nodes;
    if (!this.#controller.hasHook('groupNodes')) return children;
    const taken: Node[] = [];
    let hasGroup = false;
    for (let rest = range; rest.start < rest.end; ) {
      const { start, end } = rest;
      const child = parent.nodes[start];
      if (!child) break;
      const result = this.#controller.run('groupNodes', rest, { parent, groups });
      const { node, remainedRange } = result ?? {
        node: child,
        remainedRange: { start: start + 1, end },
      };
      // No group begins here, so the child is taken as it is and the range moves on by one,
      // whatever remains according to the hook.
      if (node === child || !(node instanceof Element)) {
        taken.push(child);
        rest = { start: start + 1, end };
        continue;
      }
      hasGroup = true;
      // A group holds at least the child that it begins with.
      const next = Math.max(remainedRange.start, start + 1);
      // Asks the hook about the same children once more, now inside the new group. If it makes no
      // further group, the group's own nodes come back and the group is used unchanged.
      const grouped = this.groupNodes({ start, end: next }, parent, [...groups, node]);
      if (isDevelopment && grouped.length === 0) {
        throw new Error('Ostrand.Plugin[groupNodes] expect return non-empty group.');
      }
      const group = grouped === node.nodes ? node : node.set('nodes', grouped);
      // Group nodes are not part of the document, so nothing was dealt to them and they take their
      // data straight from the value's injections.
      taken.push(this.#inject(group, this.#controller.value.injections));
      rest = { start: next, end };
    }
    if (!hasGroup) return children;
    return this.#controller.visibility.isOnDemand
      ? taken.map((node) => this.calculateViewInVisibleNode(node))
      : taken;
  }

  // Views of what is not in sight

  isNeverCalculated(key: string): boolean {
    return this.#neverCalculated.has(key);
  }

  /** Builds the view of a block ahead of time, so that it is there when the user scrolls. */
  calculateInvisibleView(element: Element): Element {
    if (!this.#build) return element;
    const view = this.toViewElement(element, this.getInjectedViewData(element));
    // Read after the view is built, since a hook asked on the way may read `view` and so replace
    // the build.
    const build = this.#build;
    if (view !== element) {
      const replace = (document: Document) => {
        const path = document.getPath(element.key);
        // When nothing was added so far, the tree is the value's own document. The view goes into
        // a copy of it.
        const own = document === build.document ? document.copyForView() : document;
        return path ? own.replaceNode(path, view, true) : document;
      };
      const ungrouped = replace(build.ungrouped);
      // With two trees, both get the new view, or the next patch would start from an old one. With
      // one, the same object serves as both and stays recognizable as such.
      const isGrouped = build.view !== build.ungrouped;
      this.#build = { ...build, ungrouped, view: isGrouped ? replace(build.view) : ungrouped };
      // The handed-out view follows only if it came from this build. An older one that is kept for
      // hot blocks stays as it is.
      if (this.#view === build.view) this.#view = this.#build.view;
    }
    return view;
  }

  /** A group in sight has to show the views of its children. */
  calculateViewInVisibleNode(node: Node, isParentVisible = false): Node {
    if (!(node instanceof Element)) return node;
    const { document } = this.#controller.value;
    // A node that the document does not know is a group. Once it is in sight or inside a visible
    // group, all its children count as visible.
    if (!document.hasNode(node.key)) {
      if (!isParentVisible && !this.#controller.visibility.isNodeVisible(node)) return node;
      const nodes = node.nodes.map((child) => this.calculateViewInVisibleNode(child, true));
      const isSame = nodes.every((child, index) => child === node.nodes[index]);
      return isSame ? node : node.set('nodes', nodes);
    }
    // A document's own block is built here only if a visible group holds it and its view was put
    // off before.
    if (!isParentVisible || !this.#neverCalculated.has(node.key)) return node;
    return this.toViewElement(document.assertElement(node.key), this.getInjectedViewData(node));
  }

  /** The data node stands in for the view until somebody needs it. */
  #postpone(element: Element, inputs: ViewInputs): Element {
    // An earlier view with the same inputs is still right, so the block need not be marked as
    // missing one.
    const cached = this.#views.get(element);
    if (cached?.view instanceof Element && isSameInputs(cached.inputs, inputs)) return cached.view;
    this.#neverCalculated.add(element.key);
    return element;
  }

  get #hasNodeHooks(): boolean {
    const controller = this.#controller;
    return (
      controller.hasHook('decorateNode') ||
      controller.hasHook('injectToNode') ||
      controller.hasHook('groupNodes')
    );
  }

  #getInputsOfValue(): ViewInputs {
    const { value } = this.#controller;
    const { decorations, injections } = value;
    return { decorations, injections, composing: getComposing(value) };
  }

  #addInputsFromHooks(element: Element, inputs: ViewInputs): ViewInputs {
    const controller = this.#controller;
    if (!controller.hasHook('decorateNode') && !controller.hasHook('injectToNode')) return inputs;
    let own = this.#inputsFromHooks.get(element);
    if (!own) {
      own = {
        decorations: controller.run('decorateNode', element) ?? [],
        injections: controller.run('injectToNode', element) ?? [],
      };
      this.#inputsFromHooks.set(element, own);
    }
    // Returning the same object keeps the inputs identical for nodes to which plug-ins add
    // nothing.
    if (isEmptyInputs(own)) return inputs;
    return {
      ...inputs,
      decorations: [...inputs.decorations, ...own.decorations],
      injections: [...inputs.injections, ...own.injections],
    };
  }

  #group<Parent extends Element>(parent: Parent): Parent {
    const nodes = this.groupNodes({ start: 0, end: parent.nodes.length }, parent);
    return nodes === parent.nodes ? parent : parent.set('nodes', Object.freeze(nodes));
  }

  #inject<Parent extends Element>(element: Parent, injections: readonly Injection[]): Parent {
    if (injections.length === 0) return element;
    return Injection.injectIntoNode(injections, element) as Parent;
  }

  #update(): Document {
    this.#isUpdating = true;
    try {
      return this.#makeView();
    } finally {
      // Also runs when a plug-in throws. Otherwise `view` would go on returning the old document.
      this.#isUpdating = false;
    }
  }

  #makeView(): Document {
    const { document } = this.#controller.value;
    const inputs = this.#getInputsOfValue();
    const hasHooks = this.#hasNodeHooks;
    if (!hasHooks && isEmptyInputs(inputs)) {
      this.#build = null;
      return document;
    }
    const previous = this.#build;
    const due = this.#getDueKeys();
    // Decorations and injections are compared as arrays by identity, composed text by its content.
    // A block that came into sight forces a build even if nothing else changed.
    if (
      previous?.document === document &&
      previous.inputs.decorations === inputs.decorations &&
      previous.inputs.injections === inputs.injections &&
      isDeepEqual(previous.inputs.composing, inputs.composing) &&
      due.length === 0
    ) {
      return previous.view;
    }
    const all = this.#addInputsFromHooks(document, inputs);
    const dealt = dealToChildren(document, document, all);
    // Stands for a build to which nothing was added. Starting from it, composed text in one of
    // 1000 blocks costs one patch. With hooks this is no starting point, as each child has to be
    // asked first.
    const plain = { document, inputs, dealt: new Map(), ungrouped: document, view: document };
    const base = previous ?? (hasHooks ? null : plain);
    const { ungrouped, patches } = base
      ? this.#patchChildren(base, document, dealt, due)
      : { ungrouped: this.#buildChildren(document, dealt), patches: null };
    const view = this.#inject(this.#updateGroups(base, inputs, ungrouped, patches), all.injections);
    this.#build = { document, inputs, dealt, ungrouped, view };
    return view;
  }

  /** Blocks that came into sight and have no view yet. */
  #getDueKeys(): string[] {
    if (this.#neverCalculated.size === 0) return [];
    // Without on-demand building, everything that was put off before is due at once.
    if (!this.#controller.visibility.isOnDemand) return [...this.#neverCalculated];
    return this.#controller.visibility
      .getBlockKeys()
      .filter((key) => this.#neverCalculated.has(key));
  }

  #buildChildren(document: Document, dealt: ReadonlyMap<string, ViewInputs>): Document {
    // All children are visited now, and those that are put off again enter themselves anew.
    this.#neverCalculated.clear();
    const nodes = document.nodes.map((node) => this.toView(node, dealt.get(node.key)));
    const isSame = nodes.every((node, index) => node === document.nodes[index]);
    if (isSame) return document;
    const view = document.set('nodes', Object.freeze(nodes));
    return document.copyForView().replaceNode([], view, true);
  }

  /** Takes over the view of every child that has neither changed nor got other inputs. */
  #patchChildren(
    base: Build,
    document: Document,
    dealt: ReadonlyMap<string, ViewInputs>,
    due: readonly string[],
  ): { ungrouped: Document; patches: Node[] | null } {
    // Treats the edit as one run of children: from `start` on, `removed` gives way to `added`. An
    // inserted block has nothing removed and one added.
    const { start, removed, added } = getChangedChildren(base.document, document);
    const toView = (node: Node) => this.toView(node, dealt.get(node.key));
    const patches = added.map(toView);

    let view = base.ungrouped;
    // Patches must go into a copy as long as the last view is the document itself.
    if (view === base.document) view = view.copyForView();
    if (view.data !== document.data) {
      view = view.replaceNode([], view.set('data', document.data), true) as Document;
    }
    if (removed.length + added.length > maxPatches) {
      const { nodes } = view;
      const rest = nodes.slice(start + removed.length);
      view = view.set('nodes', Object.freeze([...nodes.slice(0, start), ...patches, ...rest]));
    } else {
      // With two removed and three added, the first two replace the children at start and start +
      // 1, and the third is inserted at start + 2.
      for (const [offset, node] of patches.entries()) {
        const path = [start + offset];
        view = offset < removed.length ? view.replaceNode(path, node) : view.insertNode(path, node);
      }
      // Each removal moves the rest up, so the path stays the same. With three removed and one
      // added, the child at start + 1 is removed twice.
      for (let count = added.length; count < removed.length; count += 1) {
        view = view.removeNode([start + added.length]);
      }
    }

    const touched = new Set(due);
    // Keys of the last build count too, since a child that lost its decorations no longer appears
    // in the new map and still has to be drawn without them.
    for (const key of [...base.dealt.keys(), ...dealt.keys()]) {
      if (!isSameInputs(base.dealt.get(key) ?? noInputs, dealt.get(key) ?? noInputs)) {
        touched.add(key);
      }
    }
    for (const key of touched) {
      // By now the view has the same children in the same order as the new document, so an index
      // from one fits the other. Keys that are gone from the document are passed over.
      const [index] = document.getPath(key) ?? [];
      const node = index === undefined ? undefined : document.getChild(index);
      if (index === undefined || !node) continue;
      const patch = toView(node);
      if (view.getChild(index) === patch) continue;
      view = view.replaceNode([index], patch, true);
      patches.push(patch);
    }
    // Null says that the list itself changed, so the groups cannot be kept.
    return { ungrouped: view, patches: isSameOutline(removed, added) ? patches : null };
  }

  /** Typing within blocks leaves the groups as they are. */
  #updateGroups(
    base: Build | null,
    inputs: ViewInputs,
    ungrouped: Document,
    patches: readonly Node[] | null,
  ): Document {
    if (!this.#controller.hasHook('groupNodes')) return ungrouped;
    const isKept = base && patches && base.inputs.injections === inputs.injections;
    // Groups are made anew when there is no earlier build, the outline or the injections changed,
    // or the last build had no tree of its own for groups.
    if (!isKept || base.view === base.ungrouped) return this.#group(ungrouped);
    return patches.reduce<Document>((view, patch) => {
      // A child has another path inside its group than in the document, so it is found by its key.
      const path = view.getPath(patch.key);
      return path ? view.replaceNode(path, patch) : view;
    }, base.view);
  }
}

/**
 * Compares key, type and data but not the content, so typing passes as the same outline. Texts
 * directly in the document never do.
 */
const isSameOutline = (removed: readonly Node[], added: readonly Node[]) =>
  removed.length === added.length &&
  removed.every((node, index) => {
    const other = added[index];
    if (!(node instanceof Element) || !(other instanceof Element)) return false;
    return node.key === other.key && node.type === other.type && isDeepEqual(node.data, other.data);
  });
