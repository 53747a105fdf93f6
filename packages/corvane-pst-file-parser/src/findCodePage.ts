import { Heap } from './format/Heap.ts';
import type { NodeDatabase } from './format/NodeDatabase.ts';
import { isOfType, MESSAGE_NODE_TYPE } from './format/nodeTypes.ts';
import { readProperties } from './format/Properties.ts';
import { readOrRecover } from './format/PstFormatError.ts';
import { MessageProperty as Property } from './objects/propertyIds.ts';

const MAX_EXAMINED_MAILS = 500;

/** Folders don't say in which code page they are named: most likely in that of most mails. */
export function findCodePage(file: NodeDatabase): number | undefined {
  const mails = readOrRecover(
    () =>
      file
        .listNodes()
        .filter(({ id }) => isOfType(id, MESSAGE_NODE_TYPE))
        .take(MAX_EXAMINED_MAILS)
        .flatMap(({ id }) =>
          readOrRecover(
            () => [readProperties(new Heap(file, file.getNode(id)))],
            () => [],
          ),
        )
        .toArray(),
    () => [],
  );
  const findMostFrequent = (property: number) =>
    [...Map.groupBy(mails, (mail) => mail.getNumber(property))]
      .filter(([codePage]) => codePage !== undefined)
      .sort(([, a], [, b]) => b.length - a.length)[0]?.[0];
  return findMostFrequent(Property.messageCodePage) ?? findMostFrequent(Property.internetCodePage);
}
