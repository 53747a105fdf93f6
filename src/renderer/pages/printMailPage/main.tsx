import { KitThemeProvider } from 'corvane-component';
import { customConfiguration } from '#common/customConfig/index.ts';
import { isPageParams, type PrintMailPageParams } from '#common/pageParams/index.ts';
import { openPage } from '../shared/openPage.tsx';
import { PrintPage } from './PrintPage.tsx';

openPage({
  isParams: (value): value is PrintMailPageParams =>
    isPageParams(value) && 'accountId' in value && 'mailId' in value,
  // Paper is always light.
  hasOwnTheme: true,
  render: (params) => (
    <KitThemeProvider tokens={customConfiguration.features.themeTokens}>
      <PrintPage request={params} />
    </KitThemeProvider>
  ),
});
