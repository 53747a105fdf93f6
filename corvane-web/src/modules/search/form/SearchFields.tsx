import { Input } from 'antd';
import { CorVaneCheckbox, SearchOutlinedIcon, useObservable } from 'corvane-component';
import type { MailSearchField } from 'corvane-core-sdk';
import type { ParseKeys } from 'i18next';
import { memo, type ReactNode, useId } from 'react';
import { styled } from 'styled-components';
import { DateRangeSelect } from '#web/components/dateTime/DateRangeSelect.tsx';
import { Select } from '#web/components/index.ts';
import { useAccounts, useCoreSDK } from '#web/hooks/index.ts';
import { useStableCallback } from '#web/hooks/useStableCallback.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { AccountSelector, ContactSelectInput } from '#web/modules/people/index.ts';
import { RouteAccount } from '../mailViews.ts';
import type { SearchType } from '../tab/searchTabState.ts';
import { getKeywordFieldOptions, useKeywordFields } from './keywordFields.ts';
import { FolderSelect, TagSelect } from './navigationSelects.tsx';
import type { SearchFormValues } from './searchFormValues.ts';

const Grid = styled.div`
  container-type: inline-size;
  display: grid;
  grid-template-columns: repeat(2, minmax(0, 1fr));
  gap: 8px;

  > * {
    grid-column: 1 / -1;
  }

  /* Beside the results, half a line would cut off the texts of most languages. */
  @container (width >= 320px) {
    > [data-half='true'] {
      grid-column: auto;
    }
  }
`;

const Row = styled.div`
  display: flex;
  flex-direction: column;
  gap: 4px;

  > label {
    color: ${({ theme }) => theme.colorTextSecondary};
    font-size: ${({ theme }) => theme.fontSizeS};
    line-height: 16px;
  }
`;

const Choices = styled.fieldset`
  display: flex;
  flex-wrap: wrap;
  gap: 4px 12px;
  min-width: 0;
  margin: 0 0 4px;
  padding: 0;
  border: 0;
  font-size: 13px;
`;

function Field(props: {
  labelKey: ParseKeys;
  half?: boolean;
  children: (id: string) => ReactNode;
}) {
  const { t } = useTranslation();
  const id = useId();
  return (
    <Row data-half={props.half}>
      <label htmlFor={id}>{t(props.labelKey)}</label>
      {props.children(id)}
    </Row>
  );
}

export interface SearchFieldsProps {
  searchType: SearchType;
  values: SearchFormValues;
  onChange: (changes: SearchFormValues) => void;
  /** Enter in the keyword field. */
  onSubmit: () => void;
  autoFocus?: boolean;
}

/** The controls of a search, shared by the dialog and the search page. */
export function SearchFields(props: SearchFieldsProps) {
  const { searchType, values, onChange, onSubmit } = props;
  const { t } = useTranslation();
  const { defaultFields, acceptChoice } = useKeywordFields(searchType);
  const { keyword = '', keywordFields = defaultFields } = values;
  const fieldOptions = getKeywordFieldOptions(searchType, t);
  const handleFilterChange = useStableCallback(onChange);

  function setField(field: MailSearchField, isChecked: boolean) {
    const chosen = fieldOptions
      .map(({ value }) => value)
      .filter((value) => (value === field ? isChecked : keywordFields.includes(value)));
    if (acceptChoice(chosen)) onChange({ keywordFields: chosen });
  }

  return (
    <Grid>
      <Input
        allowClear
        autoFocus={props.autoFocus}
        aria-label={t('search.label.keyword')}
        placeholder={t('search.label.keyword')}
        prefix={<SearchOutlinedIcon size={16} />}
        value={keyword}
        onChange={({ target }) => onChange({ keyword: target.value })}
        onPressEnter={({ nativeEvent }) => nativeEvent.isComposing || onSubmit()}
      />
      <Choices aria-label={t('search.label.fields')}>
        {fieldOptions.map(({ value, label }) => (
          <CorVaneCheckbox
            key={value}
            checked={keywordFields.includes(value)}
            onChange={({ target }) => setField(value, target.checked)}
          >
            {label}
          </CorVaneCheckbox>
        ))}
      </Choices>
      <Filters
        searchType={searchType}
        accountId={values.accountId}
        senders={values.senders}
        recipients={values.recipients}
        folderId={values.folderId}
        tagId={values.tagId}
        hasRead={values.hasRead}
        hasAttachment={values.hasAttachment}
        dateRange={values.dateRange}
        onChange={handleFilterChange}
      />
    </Grid>
  );
}

type FilterFieldsProps = Pick<SearchFieldsProps, 'searchType' | 'onChange'> &
  Omit<SearchFormValues, 'keyword' | 'keywordFields'>;

/**
 * Everything but the keyword, so that a letter or a new search doesn't render all these controls.
 * Equal filters come in new arrays.
 */
const Filters = memo(
  FilterFields,
  (previous, next) => JSON.stringify(previous) === JSON.stringify(next),
);

function FilterFields({ searchType, onChange, ...values }: FilterFieldsProps) {
  const { t } = useTranslation();
  const accountList = useObservable(useAccounts().accountList);
  const accounts = accountList?.isOk() ? accountList.value : [];
  const currentAccountId = useCoreSDK().accountId;
  const { accountId = currentAccountId } = values;
  const isMailSearch = searchType === 'mail';

  const renderAddresses = (name: 'senders' | 'recipients') => (
    <Field labelKey={`search.label.${name}`}>
      {(id) => (
        <ContactSelectInput
          id={id}
          allowText={isMailSearch}
          value={values[name]}
          onChange={(entries) => onChange({ [name]: entries })}
        />
      )}
    </Field>
  );

  const renderBoolean = (name: 'hasRead' | 'hasAttachment') => (
    <Field half labelKey={`search.label.${name}`}>
      {(id) => (
        <Select
          id={id}
          allowClear
          placeholder={t('search.any')}
          popupMatchSelectWidth={false}
          value={values[name]?.toString()}
          options={(['true', 'false'] as const).map((value) => ({
            value,
            label: t(`search.${name}.${value}`),
          }))}
          onChange={(value) => onChange({ [name]: value ? value === 'true' : undefined })}
        />
      )}
    </Field>
  );

  return (
    <>
      {accounts.length > 1 && (
        <Field labelKey="search.label.account">
          {(id) => (
            <AccountSelector
              id={id}
              accountId={accountId}
              accounts={accounts.map((one) => ({ accountId: one.accountId, label: one.email }))}
              // Folders and tags belong to the account.
              onChange={(accountId) =>
                onChange({ accountId, folderId: undefined, tagId: undefined })
              }
            />
          )}
        </Field>
      )}
      <RouteAccount routeAccountId={accountId}>
        {renderAddresses('senders')}
        {renderAddresses('recipients')}
        <Field half={isMailSearch} labelKey="search.label.folder">
          {(id) => (
            <FolderSelect
              id={id}
              value={values.folderId}
              onChange={(folderId) => onChange({ folderId })}
            />
          )}
        </Field>
        {isMailSearch && (
          <>
            <Field half labelKey="search.label.tag">
              {(id) => (
                <TagSelect id={id} value={values.tagId} onChange={(tagId) => onChange({ tagId })} />
              )}
            </Field>
            {renderBoolean('hasRead')}
            {renderBoolean('hasAttachment')}
          </>
        )}
      </RouteAccount>
      <Field labelKey="search.label.date">
        {(id) => (
          <DateRangeSelect
            id={id}
            value={values.dateRange}
            onChange={(dateRange) => onChange({ dateRange })}
          />
        )}
      </Field>
    </>
  );
}
