import type { Selection, SelectionTrigger } from '../../model/index.ts';

/** A selection that the user has made, on its way to the plug-ins. */
export class OstrandSelectEvent {
  readonly detail: { selection: Selection; trigger?: SelectionTrigger };

  constructor({ selection, trigger }: { selection: Selection; trigger?: SelectionTrigger }) {
    this.detail = { selection, ...(trigger && { trigger }) };
  }
}
