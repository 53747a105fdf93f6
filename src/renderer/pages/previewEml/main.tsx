import { isPageParams, type PreviewEmlPageParams } from '#common/pageParams/index.ts';
import { openPage } from '../shared/openPage.tsx';
import { PreviewPage } from './PreviewPage.tsx';

openPage({
  isParams: (value): value is PreviewEmlPageParams =>
    isPageParams(value) && 'displayConfig' in value,
  render: ({ displayConfig }) => <PreviewPage displayConfig={displayConfig} />,
});
