/*
 * Cuts the selected part out of a document, writes it in the flavours a clipboard takes, and reads
 * it back. On the way out, the fragment first gets the current user's settings, then plug-ins may
 * change it, and only then is it encoded and turned into HTML and text. On the way in,
 * decodeFragment accepts only what has the shape of a document made of blocks.
 */
import type {
  ClipboardSerializer,
  ClipboardTransfer,
  EngineController,
} from '../../engine/index.ts';
import {
  Block,
  type Data,
  Document,
  Element,
  isEmptyObject,
  isPlainObject,
  type Node,
  omitDeepBy,
  type UserDataTree,
  Value,
} from '../../model/index.ts';
import { withoutScriptUrl } from '../../model/serializers/clipboardTree.ts';
import { getHtmlFromValue } from '../../model/serializers/html.ts';
import { type ClipboardItems, writeDataTransferToHtml } from './privateItems.ts';
import { MIME_TYPES, OstrandDataTransfer } from './transfer.ts';

/** Writes a part of a document as one word, which fits into an HTML attribute, too. */
export const encodeFragment = (fragment: Document): string =>
  encodeURIComponent(JSON.stringify(fragment.toJSON()));

/**
 * An element without children fails at any depth, and so does a document without nodes, which the
 * check for blocks alone would let through.
 */
const isWhole = (node: Node): boolean =>
  !(node instanceof Element) || (node.nodes.length > 0 && node.nodes.every(isWhole));

/** Throws if the text is no fragment. */
export function decodeFragment(text: string): Document {
  // Both decoding steps throw by themselves on damaged input, so a caller has to expect other
  // errors than the one below. The reviver sees each parsed value before a node is made of it.
  const json: unknown = JSON.parse(decodeURIComponent(text), withoutScriptUrl);
  const fragment =
    isPlainObject(json) && json.klass === 'document' ? Document.fromJSON(json) : null;
  // For a null fragment the optional chain gives undefined, so the first half is true and the
  // error is thrown before isWhole is called.
  if (!fragment?.nodes.every(Block.isBlock) || !isWhole(fragment)) {
    throw new Error('The clipboard holds no part of a document.');
  }
  return fragment;
}

/** Adds what the current user has set for the copied blocks. */
export function withUserData(
  fragment: Document,
  userData: UserDataTree | undefined,
  uid: string | undefined,
): Document {
  // Without a user, or without settings of this user, the fragment goes back as it came.
  const own = uid ? userData?.[uid] : undefined;
  if (!uid || !own) return fragment;
  const copied: Record<string, Data> = {};
  fragment.forEachDescendant((node) => {
    const uuid = node instanceof Element ? node.data.uuid : undefined;
    const settings = typeof uuid === 'string' ? own[uuid] : undefined;
    // Only elements with a string as uuid can have settings, and those without an entry add no
    // key.
    if (typeof uuid === 'string' && settings) copied[uuid] = settings;
  });
  if (isEmptyObject(copied)) return fragment;
  // The new userData has the current user's id as its only key, so other users' settings don't
  // travel with a copy.
  const data = omitDeepBy({ ...fragment.data, userData: { [uid]: copied } }, isEmptyObject);
  return fragment.set('data', data);
}

export function getSelectedFragment({ value, uid }: EngineController): Document {
  const { document, selection } = value;
  const { userData } = document.data;
  const fragment = document.getFragmentAtRange(selection, true);
  return withUserData(fragment, userData as UserDataTree | undefined, uid);
}

export function createClipboardDataFromSelection(controller: EngineController): ClipboardTransfer {
  const fragment = getSelectedFragment(controller);
  // One line for each top-level node; the texts inside a node are joined without a break of their
  // own.
  const text = fragment.nodes.map((node) => node.text).join('\n');
  return OstrandDataTransfer.create()
    .setData(MIME_TYPES.FRAGMENT, encodeFragment(fragment))
    .setData(MIME_TYPES.TEXT, text);
}

interface GenerateOptions {
  /** What the data are for; plug-ins may care. */
  scene: string;
  serializer?: ClipboardSerializer | undefined;
  /** Further data, which travel in the HTML only. */
  extraItems?: ClipboardItems;
}

/** All flavours of a part of a document, after the plug-ins have had their say. */
export function generateDataFromFragment(
  controller: EngineController,
  fragment: Document,
  { scene, serializer = controller.serializer, extraItems = [] }: GenerateOptions,
): { items: Map<string, string>; fragment: Document } {
  if (!serializer) throw new Error('An editor without a serializer writes no HTML.');
  // Plug-ins get this object itself: they may fill customItems or put another fragment in place.
  // The lines below therefore read context.fragment and not the parameter.
  const context = { fragment, customItems: new Map<string, string>() };
  controller.run('beforeSetData', { scene }, context);
  const { customItems: items } = context;
  // Set after the hook, so it replaces an entry that a plug-in has made under the same type.
  items.set(MIME_TYPES.FRAGMENT, encodeFragment(context.fragment));
  const value = Value.create({ document: context.fragment });
  const html = getHtmlFromValue(serializer, value);
  // Later entries win, so an item of a plug-in beats an extra one of the same type. The map is
  // filled before the HTML and the text are set, so the HTML doesn't carry a copy of itself.
  const carried = new Map([...extraItems, ...items]);
  items.set(MIME_TYPES.HTML, writeDataTransferToHtml(html, [...carried]));
  items.set(MIME_TYPES.TEXT, serializer.valueToText(value));
  return { items, fragment: context.fragment };
}
