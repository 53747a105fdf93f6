import { createMixin } from '../class/Mixin.ts';
import type { Component } from '../component/Component.ts';
import type { Form } from './Form.ts';

export interface FormInLayerHost extends Component {
  getComponent(): Component | null | undefined;
}

/** For a dialog or menu with a form: fills the form for each showing, and clears it after that. */
export const FormInLayer = createMixin<object, FormInLayerHost>({
  mixinName: 'FormInLayer',

  initialize() {
    const getForm = () => this.getComponent() as Form | null | undefined;
    this.on('BeforeShow', ({ formValues }) => {
      if (formValues) getForm()?.setValues(formValues);
    });
    this.on('AfterHide', () => getForm()?.clearForm());
  },

  members: {},
});
