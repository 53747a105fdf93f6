/*
 * Shows text fields, suggestions, selects and choices in their ordinary and disabled states. Most
 * fields keep their own state or have a fixed value; the suggestion field is the exception and has
 * a small component of its own to hold its text. The option lists are constants at module level,
 * so they keep their identity between renders.
 */
import { Radio } from 'antd';
import { useState } from 'react';
import { styled } from 'styled-components';
import {
  BorderlessSelect,
  CorVaneAutoComplete,
  CorVaneAutoCompleteGroupLabel,
  CorVaneInput,
  CorVaneMenuSearchInput,
  CorVaneRadio,
  CorVaneSwitch,
} from '#web/components/index.ts';
import { Specimen, Specimens } from '../Specimen.tsx';

export const title = 'Inputs and selects';

/**
 * Shared by both selects, which refer to entries by value: "date" is the default of the first and
 * "sender" the fixed choice of the second. Renaming a value here means changing it there too.
 */
const order = [
  { value: 'date', label: 'By date' },
  { value: 'sender', label: 'By sender' },
  { value: 'size', label: 'By size' },
];

/**
 * The line height gives a suggestion its height of 32 pixels, and centres its single line of text
 * without a flex box.
 */
const Person = styled.div`
  padding: 0 16px;
  line-height: 32px;
`;

/**
 * The outer entry is a group: it has a label and nested options but no value, so the heading is
 * not itself a choice. Within it, value is the plain string and label is the element drawn in the
 * list, which is why each name is used twice.
 */
const people = [
  {
    label: <CorVaneAutoCompleteGroupLabel>Colleagues</CorVaneAutoCompleteGroupLabel>,
    options: ['Ada Moreau', 'Adam Lindqvist', 'Adriana Costa'].map((value) => ({
      value,
      label: <Person>{value}</Person>,
    })),
  },
];

/**
 * Keeps the typed text in state and passes it back as value. Without the onChange handler the
 * field would be held at the empty string. Keeping the state here means that typing renders this
 * component again and not the whole section.
 */
function People() {
  const [value, setValue] = useState('');
  return (
    <CorVaneAutoComplete
      aria-label="Person"
      placeholder="Name or address"
      style={{ width: 220 }}
      value={value}
      onChange={setValue}
      options={people}
    />
  );
}

export function Section() {
  return (
    <>
      <Specimens title="Text">
        <Specimen label="without a frame">
          <CorVaneInput aria-label="Subject" placeholder="Subject" />
        </Specimen>
        <Specimen label="disabled">
          <CorVaneInput aria-label="Subject, fixed" disabled value="Quarterly figures" />
        </Specimen>
        <Specimen label="in menus">
          <CorVaneMenuSearchInput aria-label="Search folders" placeholder="Search folders" />
        </Specimen>
      </Specimens>
      <Specimens title="Suggestions">
        <Specimen label="type a name">
          <People />
        </Specimen>
      </Specimens>
      <Specimens title="Select">
        <Specimen label="without a frame">
          <BorderlessSelect aria-label="Order" defaultValue="date" options={order} />
        </Specimen>
        <Specimen label="disabled">
          <BorderlessSelect aria-label="Order, fixed" disabled value="sender" options={order} />
        </Specimen>
      </Specimens>
      <Specimens title="Choices">
        <Specimen label="radio buttons">
          <Radio.Group defaultValue="all">
            <CorVaneRadio value="all">All mails</CorVaneRadio>
            <CorVaneRadio value="unread">Unread only</CorVaneRadio>
            <CorVaneRadio value="none" disabled>
              None
            </CorVaneRadio>
          </Radio.Group>
        </Specimen>
        <Specimen label="on, off, disabled, busy">
          <div style={{ display: 'flex', gap: 12 }}>
            <CorVaneSwitch aria-label="Notifications" defaultChecked />
            <CorVaneSwitch aria-label="Sounds" />
            <CorVaneSwitch aria-label="Previews" disabled checked />
            <CorVaneSwitch aria-label="Badges" loading checked />
          </div>
        </Specimen>
      </Specimens>
    </>
  );
}
