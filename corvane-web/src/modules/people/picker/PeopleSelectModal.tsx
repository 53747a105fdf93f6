import type { EitherResult } from 'corvane-err-utils';
import { useMemo, useRef, useState } from 'react';
import { CorVaneModal } from '#web/components/index.ts';
import { useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ChosenAddressesContext } from './PeopleList.tsx';
import { PeopleSearchField } from './PeopleSearchField.tsx';
import { PeopleSelectOption } from './PeopleSelectOption.tsx';
import { Columns } from './pickerLayout.ts';
import { ResultBox } from './ResultBox.tsx';
import {
  addItems,
  identifyItem,
  type SelectedPeople,
  type SelectItem,
  type SelectPeopleParams,
} from './selection.ts';
import { usePickerSources } from './usePickerSources.ts';

export function PeopleSelectModal({
  resultBoxList,
  defaultActiveResultBoxId,
  defaultSelectedPeople = {},
  enablePeopleTypes,
  enableSelectDepartment = false,
  searchPlaceholder,
  directoryLabel,
  okText,
  onChoosing,
  onOk,
  onCancel,
}: SelectPeopleParams & { onOk: (people: SelectedPeople) => void; onCancel: () => void }) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const showError = useShowError();
  const sources = usePickerSources(enablePeopleTypes);

  const [activeBoxId, setActiveBoxId] = useState(defaultActiveResultBoxId);
  const activeBox = resultBoxList.find(({ id }) => id === activeBoxId) ?? resultBoxList[0];
  const [selectedPeople, setSelectedPeople] = useState<SelectedPeople>(() => ({
    ...Object.fromEntries(resultBoxList.map(({ id }) => [id, []])),
    ...defaultSelectedPeople,
  }));
  // Lookups that end before the next render must build on each other.
  const latest = useRef(selectedPeople);
  const [pendingCount, setPendingCount] = useState(0);

  function setBox(boxId: string, items: readonly SelectItem[]) {
    latest.current = { ...latest.current, [boxId]: items };
    setSelectedPeople(latest.current);
    onChoosing?.(latest.current);
  }

  function add(added: readonly SelectItem[]) {
    if (!activeBox) return;
    const { id, maxCount } = activeBox;
    const { items, isFull } = addItems(latest.current[id] ?? [], added, maxCount);
    setBox(id, items);
    if (isFull) {
      void message.warning({ key: 'picker-full', content: t('people.picker.full', { maxCount }) });
    }
  }

  async function addWhenFound(lookup: Promise<EitherResult<readonly SelectItem[]>>) {
    setPendingCount((count) => count + 1);
    const found = await lookup;
    setPendingCount((count) => count - 1);
    if (found.isOk()) add(found.value);
    else showError(found.value, 'misctext.loadFailed');
  }

  const activeItems = activeBox && selectedPeople[activeBox.id];
  const chosen = useMemo(() => new Set(activeItems?.map(identifyItem)), [activeItems]);

  return (
    <CorVaneModal
      open
      size="L"
      titleOption={{ title: t('people.picker.title'), closable: true }}
      okText={okText}
      okButtonProps={{ disabled: pendingCount > 0 }}
      footerLeading={<span role="status">{pendingCount > 0 && t('people.picker.adding')}</span>}
      onOk={() => onOk(selectedPeople)}
      onCancel={onCancel}
    >
      <PeopleSearchField
        types={sources.searchTypes}
        placeholder={searchPlaceholder}
        onPick={(item) => add([item])}
      />
      {/* The last column has tabs, none of which may disappear in a menu. */}
      <Columns style={{ gridTemplateColumns: '30% minmax(0, 1fr) 300px', marginTop: 12 }}>
        <ChosenAddressesContext value={chosen}>
          <PeopleSelectOption
            {...sources}
            directoryLabel={directoryLabel}
            enableSelectDepartment={enableSelectDepartment}
            onPeopleClick={(item) => add([item])}
            onPeopleLookup={addWhenFound}
          />
        </ChosenAddressesContext>
        <ResultBox
          resultBoxList={resultBoxList}
          selectedPeople={selectedPeople}
          activeBoxId={activeBox?.id}
          onActiveBoxChange={setActiveBoxId}
          onPeopleRemove={(boxId, item) =>
            setBox(boxId, latest.current[boxId]?.filter((each) => each !== item) ?? [])
          }
        />
      </Columns>
    </CorVaneModal>
  );
}
