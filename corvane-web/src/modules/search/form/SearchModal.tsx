import { useState } from 'react';
import { flushSync } from 'react-dom';
import { CorVaneButton, CorVaneModal, type CorVaneModalProps } from '#web/components/index.ts';
import { useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { hasJustRefused } from '#web/utils/index.ts';
import { openSearchTab } from '../tab/searchTabConfig.ts';
import { DEFAULT_SEARCH_TYPE, type SearchType } from '../tab/searchTabState.ts';
import { useKeywordFields } from './keywordFields.ts';
import { SearchFields } from './SearchFields.tsx';
import { type SearchFormValues, toSearchParams } from './searchFormValues.ts';

export interface SearchModalRequest {
  searchType?: SearchType;
  initValues?: { searchFormValues?: SearchFormValues; usedSearchFilterKeyList?: string[] };
}

export function SearchModal({
  searchType = DEFAULT_SEARCH_TYPE,
  initValues,
  modalProps,
  onClose,
}: SearchModalRequest & { modalProps?: CorVaneModalProps; onClose: () => void }) {
  const { t } = useTranslation();
  const { accountId } = useCoreSDK();
  const [values, setValues] = useState({ accountId, ...initValues?.searchFormValues });
  const { defaultFields } = useKeywordFields(searchType);

  function submit() {
    if (hasJustRefused()) return;
    openSearchTab({
      searchType,
      accountId: values.accountId,
      usedFilterKeyList: initValues?.usedSearchFilterKeyList,
      mailListQueryParams: toSearchParams({ keywordFields: defaultFields, ...values }),
    });
    flushSync(onClose);
    // The results take a free focus only, and the dialog has just given it back to the search box.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  }

  return (
    <CorVaneModal
      size="S"
      titleOption={{ title: t('search.advanced'), closable: true }}
      {...modalProps}
      open
      hideFooter
      onCancel={onClose}
    >
      <SearchFields
        autoFocus
        searchType={searchType}
        values={values}
        onChange={(changes) => setValues({ ...values, ...changes })}
        onSubmit={submit}
      />
      <div style={{ marginTop: 20, textAlign: 'end' }}>
        <CorVaneButton type="primary" onClick={submit}>
          {t('misctext.search')}
        </CorVaneButton>
      </div>
    </CorVaneModal>
  );
}
