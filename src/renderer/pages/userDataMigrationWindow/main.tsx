import { isPageParams } from '#common/pageParams/index.ts';
import { openPage } from '../shared/openPage.tsx';
import { MigrationPage } from './MigrationPage.tsx';

openPage({ isParams: isPageParams, render: () => <MigrationPage /> });
