import { PagedListReactiveModel } from '../base/PagedListReactiveModel.ts';
import type { SdkDeps } from '../base/sdkDeps.ts';
import { type TemplateType, toServiceType } from './templateRecords.ts';

const pageSize = 50;

export interface TemplateListItem {
  id: string;
  name: string;
  isOwner: boolean;
}

export class TemplateListReactiveModel extends PagedListReactiveModel<TemplateListItem> {
  constructor(
    { requestClient, globalEventBus }: Pick<SdkDeps, 'requestClient' | 'globalEventBus'>,
    { type, keyword = '' }: { type: TemplateType; keyword?: string },
  ) {
    super({
      async fetchPage({ offset }) {
        const query = { type: toServiceType(type), keyword, offset, limit: pageSize };
        const response = await requestClient.request('SearchMailTemplates', query);
        return response.applyOnOk(({ templates = [], total }) => ({
          entries: templates.map(({ id = '', name = '', isOwner = false }) => ({
            id,
            name,
            isOwner,
          })),
          total,
        }));
      },
    });
    this.addCleanup(
      globalEventBus.subscribe({ TemplatesUpdated: () => void this.reload({ isSilence: true }) }),
    );
  }
}
