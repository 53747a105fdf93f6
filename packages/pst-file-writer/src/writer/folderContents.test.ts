/*
 * Adds 70,000 read mails with two long texts each to one folder's contents table, and expects each
 * add to succeed and the final count to be right.
 */
import { ok } from 'corvane-err-utils';
import { expect, it } from 'vitest';
import { property } from '../ltp/property.ts';
import { PST_PROPERTY_ID } from '../ltp/propertyId.ts';
import { IncrementalNdbWriter } from '../ndb/incrementalNdbWriter.ts';
import { FolderContents } from './folderContents.ts';

it('lists more mails with long texts than a table has room for', async () => {
  const sink = { write: async () => ok() };
  const database = new IncrementalNdbWriter(sink, { cryptMethod: 'none', uniqueValue: 1 });
  const contents = new FolderContents(database);
  // A text takes 2 × 1,789 = 3,578 bytes as UTF-16, so a mail brings 7,156 bytes and all mails
  // together about 501 MB.
  const people = 'x'.repeat(1789);
  const properties = [
    property.unicode(PST_PROPERTY_ID.displayTo, people),
    property.unicode(PST_PROPERTY_ID.displayCc, people),
  ];
  const count = 70_000;
  for (let rowId = 1; rowId <= count; rowId++) {
    const added = await contents.add({ rowId, properties }, true);
    if (added.isErr()) throw new Error(`Mail ${rowId}: ${added.value.reason}`);
  }
  expect((await contents.finish()).value).toMatchObject({ contentCount: count });
});
