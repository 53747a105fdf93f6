import {
  CorVaneMenuDivider,
  CorVaneMenuItemGroup,
  CorVaneTooltip,
  DocumentIcon,
  SaveIcon,
} from 'corvane-component';
import { styled } from 'styled-components';
import { useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ToolbarMenuButton, ToolbarMenuItem } from '../body/toolbarMenus.tsx';
import type { ShowTemplate } from './createShowTemplate.ts';
import type { TemplateContext } from './useTemplateContext.ts';

const Description = styled.div`
  color: ${({ theme }) => theme.colorTextTertiary};
  font-size: 12px;
  line-height: 18px;

  [aria-disabled='true'] & {
    color: ${({ theme }) => theme.colorTextDisabled};
  }
`;

type SharedProps = Pick<
  TemplateContext,
  'recentUsedTemplates' | 'enableCreatePublicTemplate' | 'disableSaveAsPublicTemplate'
> & { onInsertTemplate: (templateId: string) => void };

export function TemplateEntrance({ onShow, ...props }: SharedProps & { onShow: ShowTemplate }) {
  return (
    <TemplateSelectButton
      {...props}
      viewAllTemplate={() => onShow({ initialContentType: 'viewAll' })}
      onSaveAsPersonalTemplate={() => onShow({ initialContentType: 'editPersonal' })}
      onSaveAsPublicTemplate={() => onShow({ initialContentType: 'editPublic' })}
    />
  );
}

export function TemplateSelectButton({
  recentUsedTemplates,
  enableCreatePublicTemplate,
  disableSaveAsPublicTemplate,
  onInsertTemplate,
  viewAllTemplate,
  onSaveAsPersonalTemplate,
  onSaveAsPublicTemplate,
}: SharedProps &
  Record<'viewAllTemplate' | 'onSaveAsPersonalTemplate' | 'onSaveAsPublicTemplate', () => void>) {
  const { t } = useTranslation();
  const { enablePublicTemplateEntrance } = useFeatureSet();
  const viewAll = (
    <ToolbarMenuItem key="all" title={t('template.view.all.templates')} onClick={viewAllTemplate} />
  );

  return (
    <>
      <ToolbarMenuButton label={t('template.insert')} icon={<DocumentIcon size={16} />}>
        {recentUsedTemplates.length > 0 && (
          <>
            <CorVaneMenuItemGroup title={t('template.recently.used')}>
              {recentUsedTemplates.map(({ id, name }) => (
                <ToolbarMenuItem
                  key={`recent-${id}`}
                  title={name}
                  onClick={() => onInsertTemplate(id)}
                />
              ))}
            </CorVaneMenuItemGroup>
            <CorVaneMenuDivider />
          </>
        )}
        {viewAll}
      </ToolbarMenuButton>
      <ToolbarMenuButton label={t('template.save')} icon={<SaveIcon size={16} />}>
        <ToolbarMenuItem key="personal" onClick={onSaveAsPersonalTemplate}>
          {t('template.save.as.personal.template')}
          <Description>{t('template.only.use.for.personal')}</Description>
        </ToolbarMenuItem>
        {enablePublicTemplateEntrance && enableCreatePublicTemplate && (
          <ToolbarMenuItem
            key="public"
            disabled={disableSaveAsPublicTemplate}
            onClick={onSaveAsPublicTemplate}
          >
            <CorVaneTooltip
              placement="left"
              title={disableSaveAsPublicTemplate && t('template.enterprise.admin.can.use')}
            >
              <div>
                {t('template.save.as.common.template')}
                <Description>{t('template.use.for.enterprise')}</Description>
              </div>
            </CorVaneTooltip>
          </ToolbarMenuItem>
        )}
        <CorVaneMenuDivider />
        {viewAll}
      </ToolbarMenuButton>
    </>
  );
}
