/*
 * Supplies the template browser with its data. Two hooks read SDK models for the list and for one
 * template, a third takes the loaded detail and swaps its body's `cid:` images for loadable URLs,
 * and plain functions group the list and pick a neighbour in it. The functions handed to
 * `useModel` and `useAsyncResult` are memoized on their inputs, so their identity changes only
 * with those.
 */
import type { TemplateDetail, TemplateListItem, TemplateType } from 'corvane-core-sdk';
import { ok } from 'corvane-err-utils';
import type { ParseKeys } from 'i18next';
import { useCallback, useMemo } from 'react';
import { useAsyncResult, useCoreSDK, useModel } from '#web/hooks/index.ts';
import { replaceTemplateCidSrcToUrl } from '../images/replaceTemplateCidSrcToUrl.ts';

export interface TemplateGroup {
  titleKey?: ParseKeys;
  values: readonly TemplateListItem[];
}

export function useTemplatesList(type: TemplateType, keyword: string) {
  const { templateSDK } = useCoreSDK();
  const { model, value } = useModel(
    useCallback(() => templateSDK.searchTemplate({ type, keyword }), [templateSDK, type, keyword]),
  );
  return {
    value: value?.entries ?? [],
    isLoading: value?.isLoading ?? true,
    error: value?.error,
    reload: () => model?.reload(),
    loadMore: value?.hasMore ? () => model?.loadMore() : undefined,
  };
}

export function useTemplateDetail(templateId: string | undefined) {
  const { templateSDK } = useCoreSDK();
  const { model, value } = useModel(
    useMemo(
      () => (templateId ? () => templateSDK.getTemplateDetailRM({ templateId }) : undefined),
      [templateSDK, templateId],
    ),
  );
  // Without an id there is nothing to wait for, so `isLoading` is false then. With one, it is true
  // until the model has a first value.
  return {
    value: value?.data,
    isLoading: value?.isLoading ?? Boolean(templateId),
    error: value?.error,
    reload: () => model?.reload(),
  };
}

export function useResolvedBody(detail: TemplateDetail | undefined) {
  const { templateSDK, accountEndpoint } = useCoreSDK();
  const { apiOrigin } = accountEndpoint;
  const { data, isLoading, reload } = useAsyncResult(
    useMemo(() => {
      if (!detail) return undefined;
      const source = { templateId: detail.id, mailBody: detail.message.body };
      return async () =>
        ok(await replaceTemplateCidSrcToUrl({ ...source, templateSDK, apiOrigin }));
    }, [detail, templateSDK, apiOrigin]),
  );
  // One failed image is enough to blank the body: `value` becomes empty and `error` holds the
  // first failure, while `files` is still filled.
  const error = data?.errors[0];
  return {
    value: data && !error ? data.mailBodyWithUrl : '',
    files: data?.files ?? [],
    loading: Boolean(detail) && isLoading,
    error,
    reload,
  };
}

export function groupTemplates(type: TemplateType, templates: readonly TemplateListItem[]) {
  const groups: TemplateGroup[] =
    type === 'personal'
      ? [{ values: templates }]
      : [
          { titleKey: 'template.i.management', values: templates.filter((it) => it.isOwner) },
          { titleKey: 'template.others', values: templates.filter((it) => !it.isOwner) },
        ];
  return groups.filter(({ values }) => values.length > 0);
}

/** The template below the given one, or else the one above. */
export function getNextTemplateId(groups: readonly TemplateGroup[], id: string) {
  // Joins the groups in display order, so the step may cross from one group into the next. With
  // ids a, b, c: a gives b, and c gives b as nothing follows it. A sole template gives undefined,
  // and an unknown id has index -1 and so gives the first.
  const ids = groups.flatMap(({ values }) => values.map((template) => template.id));
  const index = ids.indexOf(id);
  return ids[index + 1] ?? ids[index - 1];
}
