import { TabPlaceholder } from '#web/service/tabs/index.ts';

export const PreviewTabView = () => <TabPlaceholder />;
