/*
 * Puts the searchable list of one type of template beside a preview of the active one, with the
 * commands for it. The parent holds the active id, while search text and the last deleted id live
 * here. The debounced keyword drives the list, the list or the parent gives the active id, and
 * that id drives the detail and its resolved body. Editing, creating, copying and using a template
 * are passed on to the parent; deleting is done here.
 */
import { Input } from 'antd';
import {
  AddToLOutlinedIcon,
  CopyLOutlinedIcon,
  DeleteLOutlinedIcon,
  EditLOutlinedIcon,
  SearchOutlinedIcon,
} from 'corvane-component';
import type { TemplateDetail, TemplateScope, TemplateType } from 'corvane-core-sdk';
import { useState } from 'react';
import { styled } from 'styled-components';
import { CorVaneButton, ErrorResult, ListLoading } from '#web/components/index.ts';
import {
  useCoreSDK,
  useDebouncedValue,
  useFeatureSet,
  useShowError,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useStableCallback } from '#web/hooks/useStableCallback.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { listNames } from '#web/utils/strings.ts';
import { Footer, PageBody } from '../pageParts.tsx';
import { usePublicTemplateRights } from '../templateHooks.ts';
import { PermissionSummary } from './PermissionSummary.tsx';
import { TemplateList } from './TemplateList.tsx';
import { type DetailAction, TemplatePreview } from './TemplatePreview.tsx';
import {
  getNextTemplateId,
  groupTemplates,
  useResolvedBody,
  useTemplateDetail,
  useTemplatesList,
} from './templateData.ts';

export const typeTitleKeys = {
  personal: 'template.personal.template',
  public: 'template.common.template',
} as const;

/**
 * The search field takes the height it needs and the list gets the rest. `minmax(0, 1fr)` lets
 * that row be smaller than its content, so the list scrolls and doesn't stretch the page.
 */
const Side = styled.div`
  display: grid;
  flex: none;
  grid-template: auto minmax(0, 1fr) / minmax(0, 1fr);
  width: 264px;
  border-right: 1px solid ${({ theme }) => theme.colorLineLight};
`;

/**
 * Commands that the parent carries out. The page passes ids, types and scopes, not whole
 * templates.
 */
export interface TemplateCommands {
  onUseTemplate: (id: string) => void;
  onNewTemplate: (type: TemplateType) => void;
  onEdit: (id: string, type: TemplateType) => void;
  onChangePermission: (id: string, scope: TemplateScope) => void;
  onCopyToPublicTemplate: (id: string) => void;
}

interface TemplateViewPageProps extends TemplateCommands {
  type: TemplateType;
  /** Without it, the first template shows. */
  defaultActiveTemplateId: string | undefined;
  onActiveTemplateChange: (id: string | undefined) => void;
  onCancel: () => void;
}

export function TemplateViewPage({ type, ...props }: TemplateViewPageProps) {
  const { t } = useTranslation();
  const { templateSDK } = useCoreSDK();
  const { confirm, message } = useUserAgent();
  const showError = useShowError();
  const { enablePublicTemplateEntrance } = useFeatureSet();
  const rights = usePublicTemplateRights();
  const [searchText, setSearchText] = useState('');
  // Lags behind the field while the user types, so the list isn't asked for at each key. Until the
  // two agree, the results belong to the earlier keyword.
  const keyword = useDebouncedValue(searchText.trim(), 250);
  // The list still holds a deleted template until it has reloaded.
  const [deletedId, setDeletedId] = useState<string>();

  const list = useTemplatesList(type, keyword);
  const groups = groupTemplates(
    type,
    list.value.filter(({ id }) => id !== deletedId),
  );
  // Without an id from the parent, this is the first template of the first group, and undefined if
  // the list is empty. The parent isn't told of this fallback.
  const activeId = props.defaultActiveTemplateId ?? groups[0]?.values[0]?.id;
  const detail = useTemplateDetail(activeId);
  const template = detail.value;
  const body = useResolvedBody(template);
  // Needs the feature and the right to create, and no ban on saving as a public template. It
  // governs both the copy action and the button for a new public template.
  const canCreatePublic =
    enablePublicTemplateEntrance &&
    rights.enableCreatePublicTemplate &&
    !rights.disableSaveAsPublicTemplate;

  // `remove` calls this after waiting for the dialog and the deletion. If the user has moved to
  // another template by then, that choice stays. `useStableCallback` is there because the
  // `activeId` of the render that started the deletion may be out of date.
  const leaveTemplate = useStableCallback((id: string, nextId: string | undefined) => {
    if (activeId === id) props.onActiveTemplateChange(nextId);
  });

  async function remove({ id, name }: TemplateDetail) {
    const { isConfirmed } = await confirm({
      title: t('template.confirm.delete.template', { name }),
      content: t('template.confirm.delete.template.content', { template: t(typeTitleKeys[type]) }),
      okText: t('misctext.delete'),
      isDestructive: true,
    });
    if (!isConfirmed) return;
    // Has to be found while `groups` still holds the template, as its place in the list is lost
    // afterwards.
    const nextId = getNextTemplateId(groups, id);
    const deleted = await templateSDK.deleteTemplate({ id });
    // On failure the template stays in the list and remains active.
    if (deleted.isErr()) return showError(deleted.value, 'misctext.deleteFailure');
    // Not waited for: the template itself is gone, and the page can move on without this.
    void templateSDK.deleteRecentUsedTemplate({ id });
    void message.success(t('misctext.deleteSuccess'));
    setDeletedId(id);
    leaveTemplate(id, nextId);
  }

  // Editing and deleting are for the owner. An owned personal template offers edit, delete and, if
  // public ones can be created, copy; a public template of someone else offers nothing.
  function getActions(detail: TemplateDetail): DetailAction[] {
    const { id, isOwner } = detail;
    const edit = {
      title: t('misctext.edit'),
      icon: <EditLOutlinedIcon size={16} />,
      onClick: () => props.onEdit(id, type),
    };
    const deletion = {
      title: t('template.delete.template'),
      icon: <DeleteLOutlinedIcon size={16} />,
      onClick: () => remove(detail),
    };
    const copy = {
      title: t('template.copy.to.common.template'),
      icon: <CopyLOutlinedIcon size={16} />,
      onClick: () => props.onCopyToPublicTemplate(id),
    };
    // The editor would fail on the same images.
    if (body.error) return isOwner ? [deletion] : [];
    const canCopy = type === 'personal' && canCreatePublic;
    return [...(isOwner ? [edit, deletion] : []), ...(canCopy ? [copy] : [])];
  }

  // Turns a loaded template into what the preview shows. Rows with an empty value are filtered
  // out, so a template with just a subject gets one row. The permission line is added for the
  // owner of a public template.
  function describe(shown: TemplateDetail) {
    const { subject, to, cc, bcc, extensions } = shown.message;
    // With separate sending, the people in `bcc` are shown under the label for that mode.
    const bccKey = extensions.separatedSend ? 'compose.label.separated' : 'compose.label.bcc';
    return {
      name: shown.name,
      body: body.value,
      mailInfoItems: [
        { label: t('compose.label.subject'), value: subject },
        { label: t('compose.label.to'), value: listNames(to) },
        { label: t('compose.label.cc'), value: listNames(cc) },
        { label: t(bccKey), value: listNames(bcc) },
        { label: t('template.attachments'), value: listNames(body.files) },
      ].filter(({ value }) => value),
      bottomTip: type === 'public' && shown.isOwner && (
        <PermissionSummary
          template={shown}
          onChange={() => props.onChangePermission(shown.id, shown.scope)}
        />
      ),
    };
  }

  function getEmptyText() {
    // Loading and errors have their own display beside the list, so the preview doesn't claim that
    // there are no templates.
    if (list.isLoading || list.error) return '';
    return t(keyword ? 'template.search.empty' : 'template.list.empty');
  }

  // The preview also counts as loading while the list loads and no id is known yet. Its retry goes
  // to whichever part failed: the detail first, otherwise the body. The button for using a
  // template is disabled while the typed text and `keyword` differ, since the active template may
  // not match the search.
  return (
    <>
      <PageBody style={{ flexDirection: 'row' }}>
        <Side>
          <div style={{ padding: 12 }}>
            <Input
              allowClear
              autoFocus
              aria-label={t('template.search')}
              placeholder={t('template.search')}
              prefix={<SearchOutlinedIcon size={14} />}
              value={searchText}
              onChange={({ target }) => {
                setSearchText(target.value);
                // Drops the parent's choice, so that the first hit of the new search becomes
                // active.
                props.onActiveTemplateChange(undefined);
              }}
            />
          </div>
          <div
            style={{ overflowY: 'auto' }}
            onScroll={({ currentTarget: { scrollTop, scrollHeight, clientHeight } }) => {
              // Loads more once less than one visible height is left below. With a height of 400
              // and a content of 1600, that is from a `scrollTop` above 800. After an error
              // scrolling loads nothing, and the user goes on with the reload button.
              if (!list.error && scrollTop + 2 * clientHeight > scrollHeight)
                void list.loadMore?.();
            }}
          >
            <TemplateList
              groups={groups}
              activeId={activeId}
              onSelect={props.onActiveTemplateChange}
            />
            {list.isLoading && groups.length === 0 && <ListLoading rowHeight={36} />}
            {list.error && !list.isLoading && (
              <ErrorResult
                noImage
                style={{ height: 'auto', paddingBlock: 24 }}
                errorCode={list.error.code}
                reload={list.reload}
              />
            )}
          </div>
        </Side>
        <PageBody>
          <TemplatePreview
            detailLoading={detail.isLoading || body.loading || (list.isLoading && !activeId)}
            detailError={detail.error ?? body.error}
            detailRetry={detail.error ? detail.reload : body.reload}
            detailValue={template && describe(template)}
            actions={template ? getActions(template) : []}
            notSelectDetailText={getEmptyText()}
          />
        </PageBody>
      </PageBody>
      <Footer>
        {(type === 'personal' || canCreatePublic) && (
          <CorVaneButton
            style={{ marginRight: 'auto' }}
            icon={<AddToLOutlinedIcon size={16} />}
            onClick={() => props.onNewTemplate(type)}
          >
            {t('template.new')}
          </CorVaneButton>
        )}
        <CorVaneButton onClick={props.onCancel}>{t('misctext.cancel')}</CorVaneButton>
        <CorVaneButton
          type="primary"
          // The list still shows what was found before.
          disabled={!activeId || searchText.trim() !== keyword}
          onClick={() => activeId && props.onUseTemplate(activeId)}
        >
          {t('template.use')}
        </CorVaneButton>
      </Footer>
    </>
  );
}
