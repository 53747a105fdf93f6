import { EMPTY_PST_TABLE_COLUMNS } from '../ltp/emptyPstTableColumns.ts';
import { createTableLayout } from '../ltp/tableLayout.ts';

/** The layouts of all tables that the writer makes. */
export const PST_TABLE_LAYOUT = {
  hierarchy: createTableLayout(EMPTY_PST_TABLE_COLUMNS.hierarchy),
  contents: createTableLayout(EMPTY_PST_TABLE_COLUMNS.contents),
  associatedContents: createTableLayout(EMPTY_PST_TABLE_COLUMNS.associatedContents),
  searchContents: createTableLayout(EMPTY_PST_TABLE_COLUMNS.searchContents),
  attachment: createTableLayout(EMPTY_PST_TABLE_COLUMNS.attachment),
  recipient: createTableLayout(EMPTY_PST_TABLE_COLUMNS.recipient),
};
