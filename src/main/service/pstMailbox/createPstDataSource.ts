/*
 * Joins the parts that read imported mailboxes: one path resolver serves the data source manager,
 * through which the query service works. Both are returned beside the queries, so that the mailbox
 * service uses the same instances when it closes or removes data sources.
 */
import type { LocalStores } from '../storage/index.ts';
import { createDataSourceManager } from './query/dataSourceManager.ts';
import { createPstDataQueryService } from './query/pstDataQueryService.ts';
import { createPSTAccountPathResolver } from './utils/mailboxDirectory.ts';

export type PstDataSource = ReturnType<typeof createPstDataSource>;

/** The main process's read access to imported mailboxes. Opens nothing until it is used. */
export function createPstDataSource({
  accountRepository,
  userRootPath,
}: Pick<LocalStores, 'accountRepository' | 'userRootPath'>) {
  const paths = createPSTAccountPathResolver({ baseDataPath: userRootPath });
  const dataSourceManager = createDataSourceManager(accountRepository, paths);
  return {
    ...createPstDataQueryService(dataSourceManager, accountRepository),
    paths,
    dataSourceManager,
  };
}
