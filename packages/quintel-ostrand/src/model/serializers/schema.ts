/*
 * Folds the declarations of plug-ins into one schema with parts for the document, blocks and
 * inlines. The document starts with a rule that wants at least one child, and `normalize` answers
 * a breach of that rule by inserting the default block through a command.
 */
import type { EngineController, RuleError } from '../../engine/index.ts';
import { insertNodeByKey } from '../commands/nodes.ts';
import { Block, Element } from '../Element.ts';
import type { Schema, SchemaDeclaration, SerializerPlugin } from './SerializerPlugin.ts';

/** Gives an empty document a paragraph. */
function normalize(controller: EngineController, { code, node }: RuleError): void {
  // Other rule errors, and elements that still have children, pass untouched.
  if (code !== 'child_min_invalid' || !(node instanceof Element) || node.nodes.length > 0) return;
  const block = Block.createDefaultBlock() as Block | undefined;
  if (!block) {
    throw new Error(
      'normalize error in document plugin schema, no plugin implement getDefaultBlock query',
    );
  }
  controller.command(insertNodeByKey, node.key, 0, block);
}

/** Merges what the plug-ins say about elements. The last declaration of a type counts. */
export function createSchema(plugins: readonly Pick<SerializerPlugin, 'schemas'>[]): Schema {
  let document: Schema['document'] = { nodes: [{ min: 1 }] };
  const tables: Required<Pick<Schema, 'blocks' | 'inlines'>> = { blocks: {}, inlines: {} };
  const declarations: SchemaDeclaration[] = plugins.flatMap(({ schemas = [] }) => schemas);
  for (const { type, isBlock = true, schema, ...flags } of declarations) {
    const { isVoid, isEdgeSelectable, isSideSelectable } = flags;
    // A flag of the wrong type is left out rather than stored. `schema` is spread last, so its
    // keys win over the flags.
    const entry = {
      ...(['boolean', 'function'].includes(typeof isVoid) && { isVoid }),
      ...(typeof isEdgeSelectable === 'boolean' && { isEdgeSelectable }),
      ...(typeof isSideSelectable === 'boolean' && { isSideSelectable }),
      ...schema,
    };
    // The document's entries add up, so the minimum of one child stays until a declaration brings
    // its own `nodes`. A block or inline entry is replaced whole.
    if (type === 'document') document = { ...document, ...entry };
    else {
      const name = isBlock ? 'blocks' : 'inlines';
      tables[name] = { ...tables[name], [type]: entry };
    }
  }
  return { document, ...tables, normalize };
}
