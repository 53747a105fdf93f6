import { RecentlyUsedLOutlinedIcon } from 'corvane-component';
import { useState } from 'react';
import { TextStyleButton } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useKeywordSearch } from '../useKeywordSearch.ts';
import { useSearchHistory } from '../useSearchHistory.ts';
import { Heading, Hint, MainText, Suggestion, SuggestionGroup } from './suggestionParts.tsx';

export function RecentSearches() {
  const { t } = useTranslation();
  const history = useSearchHistory();
  const { searchMail } = useKeywordSearch();
  const [items, setItems] = useState(() => history?.read() ?? []);
  if (items.length === 0) return <Hint>{t('search.box.hint')}</Hint>;

  function clear() {
    history?.clear();
    setItems([]);
  }
  return (
    <>
      <Heading>
        {t('search.history')}
        <TextStyleButton onClick={clear}>{t('search.history.clear')}</TextStyleButton>
      </Heading>
      <SuggestionGroup label={t('search.history')}>
        {items.map(({ value }) => (
          <Suggestion key={value} onChoose={() => searchMail(value)}>
            <RecentlyUsedLOutlinedIcon size={16} />
            <MainText>{value}</MainText>
          </Suggestion>
        ))}
      </SuggestionGroup>
    </>
  );
}
