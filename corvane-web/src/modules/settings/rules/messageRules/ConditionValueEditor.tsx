/*
 * Picks the input that fits a condition's value. `readValue` turns the item into a value with a
 * `kind`, and the switch on that kind gives each input its own type of value. Changes go straight
 * to `onChange`, so the caller owns the value.
 */
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  MailRuleAttachmentStateInput,
  MailRuleDepartmentsInput,
  MailRuleSizeRangeInput,
} from '../inputs/conditionInputs.tsx';
import { KeywordsInputEditor, RecipientsInputEditor } from '../inputs/valueEditors.tsx';
import { type ConditionItem, type ConditionValue, readValue } from './conditionItems.ts';
import { WideControl } from './formParts.tsx';
import { DailyTimeValueEditor, DateValueEditor } from './timeEditors.tsx';

/** The row around it shows the error state. */
export function ConditionValueEditor({
  onChange,
  ...item
}: Omit<ConditionItem, 'key'> & { onChange: (value: ConditionValue) => void }) {
  const { t } = useTranslation();
  // The fallback serves only the label of the recipients field; `readValue` gets the item as it
  // is, possibly without a field.
  const { fieldType = 'from', operator } = item;
  const typed = readValue(item);
  switch (typed.kind) {
    case 'recipients':
      // The key mounts the input anew when the operator changes, so that nothing it holds
      // internally carries over. Keywords do the same.
      return (
        <WideControl key={operator}>
          <RecipientsInputEditor
            resultBoxLabel={t(`setting.rules.field.${fieldType}`)}
            value={typed.value}
            onChange={onChange}
          />
        </WideControl>
      );
    case 'keywords':
      return (
        <WideControl key={operator}>
          <KeywordsInputEditor value={typed.value} onChange={onChange} />
        </WideControl>
      );
    case 'departments':
      return (
        <WideControl>
          <MailRuleDepartmentsInput value={typed.value} onChange={onChange} />
        </WideControl>
      );
    case 'size':
      return <MailRuleSizeRangeInput value={typed.value} onChange={onChange} />;
    case 'attachment':
      return <MailRuleAttachmentStateInput value={typed.value} onChange={onChange} />;
    case 'date':
      // The only editor that is told the operator.
      return <DateValueEditor operator={operator} value={typed.value} onChange={onChange} />;
    case 'dailyTime':
      return <DailyTimeValueEditor value={typed.value} onChange={onChange} />;
    // Any other kind has no input, and the row shows just its selects.
    default:
      return null;
  }
}
