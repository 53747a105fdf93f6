import { type EitherResult, ok } from 'corvane-err-utils';
import { property } from '../ltp/property.ts';
import { type EncodedObject, encodeUnicodePropertyContext } from '../ltp/propertyContext.ts';
import { PST_PROPERTY_ID } from '../ltp/propertyId.ts';
import { encodePstTable } from '../ltp/tableContext.ts';
import type { NdbNode } from '../ndb/incrementalNdbWriter.ts';
import { UNICODE_EMPTY_PST } from './emptyPst.ts';
import { PST_TABLE_LAYOUT } from './tableLayouts.ts';

const { nodeIds, templateNodeIds } = UNICODE_EMPTY_PST;

/** Makes a node of an encoded object. */
export function toNode(
  nodeId: number,
  encoded: EitherResult<EncodedObject>,
  parentNodeId?: number,
): EitherResult<NdbNode> {
  return encoded.applyOnOk((object) => ({ nodeId, parentNodeId, ...object }));
}

/** The nodes that mail programs expect for their search: its scope, and an empty search folder. */
export function encodeUnicodeOutlookInfrastructureNodes(): EitherResult<NdbNode>[] {
  const noFlags = property.integer32(PST_PROPERTY_ID.searchFlags, 0);
  return [
    ok({ nodeId: nodeIds.searchDomain }),
    ok({ nodeId: nodeIds.spamSearchUpdateQueue }),
    toNode(nodeIds.spamSearchCriteria, encodeUnicodePropertyContext([noFlags])),
    toNode(nodeIds.spamSearchContents, encodePstTable(PST_TABLE_LAYOUT.searchContents)),
  ];
}

/** The empty tables from which mail programs copy when they make a folder or a mail. */
export function encodeTableTemplates(): EitherResult<NdbNode>[] {
  return (
    [
      'hierarchy',
      'contents',
      'associatedContents',
      'searchContents',
      'attachment',
      'recipient',
    ] as const
  ).map((kind) => toNode(templateNodeIds[kind], encodePstTable(PST_TABLE_LAYOUT[kind])));
}
