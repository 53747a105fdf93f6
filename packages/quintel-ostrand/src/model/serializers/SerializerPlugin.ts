import type TurndownService from 'turndown';
import type { Schema, SchemaEntry } from '../../engine/index.ts';
import type { Node } from '../Element.ts';
import type { Mark } from '../Mark.ts';
import type { Value } from '../Value.ts';
import type { HtmlNode, StyleObject } from './htmlNodes.ts';
import type { ASL, Attributes } from './jsonML.ts';

export interface ValueToJsonMLRule {
  match(node: Node): boolean;
  /** Returns the tree without the children. An empty one leaves the node out. */
  convert(node: Node): ASL;
  decorate?(node: Node): Node | undefined;
  /** Replaces the node by others, for exports that are never read back. */
  split?(node: Node): readonly Node[] | undefined;
}

export interface JsonMLToValueRule {
  name?: string;
  match(tree: ASL, parent?: ASL): boolean;
  /** Returns the node; the children of an element are converted afterwards. */
  convert(tree: ASL, parent?: ASL): Node;
  decorate?(node: Node): Node;
}

export type ConvertToHtml = (tree: ASL, path: readonly number[]) => HtmlNode;

export interface JsonMLToHTMLRule {
  name?: string;
  match(tree: ASL): boolean;
  convert(tree: ASL, path: readonly number[], convert: ConvertToHtml): HtmlNode;
  hooks?: { before?(content: ASL): ASL };
}

export interface HtmlElement {
  name: string;
  attributes: Readonly<Record<string, string>>;
  styleObj: StyleObject;
  /** The application that wrote the HTML, if it is known. */
  htmlFrom: HtmlSource;
}

export type HtmlSource = 'ostrand' | 'word' | 'excel' | 'googleDocs' | 'unknown';

export interface HtmlToJsonMLRule {
  name?: string;
  match(element: HtmlElement): boolean;
  /**
   * What the element holds: a "line" of texts and inlines, other blocks, or, as an "inline", a part of
   * a line.
   */
  content: 'line' | 'blocks' | 'inline';
  convert(element: HtmlElement, children: readonly ASL[]): ASL;
}

export interface ValueToTextRule {
  match(node: Node): boolean;
  convert(node: Node, nodeToText: (node: Node) => string): string;
  hooks?: { before?(value: Value): Value };
}

export interface TextToJsonMLRule {
  match(line: string): boolean;
  /** Returns the children of the line's paragraph. */
  convert(line: string): readonly ASL[] | undefined;
}

export interface HtmlToMarkdownRule {
  name?: string;
  filter?: TurndownService.Filter;
  replacement?: TurndownService.ReplacementFunction;
  use?: TurndownService.Plugin;
}

export interface LeafConverters {
  markToJsonMLAttrs?(mark: Mark, attributes: Attributes): Attributes | undefined;
  jsonMLAttrsToMarks?(
    attributes: Attributes,
  ): { keys: readonly string[]; marks: readonly Mark[] } | undefined;
  jsonMLAttrsToStyle?(attributes: Attributes, style: StyleObject): StyleObject;
  /** The attributes of the text in an HTML element. */
  htmlToJsonMLAttrs?(element: HtmlElement): Attributes | undefined;
}

/** How an element behaves, and what makes it valid. */
export interface SchemaDeclaration {
  type: string;
  isBlock?: boolean;
  isVoid?: SchemaEntry['isVoid'];
  isEdgeSelectable?: boolean;
  isSideSelectable?: boolean;
  schema?: SchemaEntry;
}

/** What a plug-in adds to the formats. The first rule that matches counts. */
export interface SerializerPlugin {
  valueToJsonML?: ValueToJsonMLRule;
  jsonMLToValue?: JsonMLToValueRule;
  jsonMLToHTML?: JsonMLToHTMLRule;
  htmlToJsonML?: HtmlToJsonMLRule;
  valueToText?: ValueToTextRule;
  textToJsonML?: TextToJsonMLRule;
  htmlToMarkdown?: HtmlToMarkdownRule;
  leaf?: LeafConverters;
  schemas?: SchemaDeclaration | readonly SchemaDeclaration[];
}

/** What the plug-ins have under one name, in their order. */
export function collect<Name extends keyof SerializerPlugin>(
  plugins: readonly SerializerPlugin[],
  name: Name,
): NonNullable<SerializerPlugin[Name]>[] {
  return plugins.flatMap((plugin) => {
    const member = plugin[name];
    return member ? [member as NonNullable<SerializerPlugin[Name]>] : [];
  });
}

export type { Schema };
