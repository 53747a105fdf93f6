// Stands in for the survey UI of the analytics service: a card that floats in the corner, or is
// rendered into the page. The digests of this file and its style sheet are in the edition "local".
(() => {
  // The highest score of each scale. A question whose name is missing here is drawn as a list of
  // tags.
  const scales = { rating: 5, satisfaction: 5, ces: 7, nps: 10 };

  const create = (tag, properties, ...children) => {
    const element = Object.assign(document.createElement(tag), properties);
    element.append(...children);
    return element;
  };
  const createButton = (textContent, onclick, className = '') =>
    create('button', { type: 'button', textContent, onclick, className });

  function createChoices({ name, tags = [], lowest, highest }, onChange) {
    const chosen = new Set();
    const isScale = name in scales;
    // Only `nps` counts from 0, so it gets 10 - 0 + 1 = 11 buttons, while `rating` gets 5, from 1
    // to 5.
    const first = name === 'nps' ? 0 : 1;
    const options = isScale
      ? Array.from({ length: scales[name] - first + 1 }, (_, index) => index + first)
      : tags.map((_, index) => index);
    const buttons = options.map((option) =>
      createButton(isScale ? `${option}` : tags[option], () => {
        // `delete` tells whether the option was chosen, so a second click takes the choice back.
        // On a scale, `clear` then drops any other score, which keeps it to one choice; tags add
        // up.
        const wasChosen = chosen.delete(option);
        if (isScale) chosen.clear();
        if (!wasChosen) chosen.add(option);
        for (const [index, button] of buttons.entries()) {
          button.setAttribute('aria-pressed', `${chosen.has(options[index])}`);
        }
        // A scale reports its number, or undefined once the choice is taken back. Tags report a
        // list such as `[{ index: 0 }, { index: 3 }]`, which names positions rather than
        // translated texts.
        onChange(isScale ? [...chosen][0] : [...chosen].map((index) => ({ index })));
      }),
    );
    for (const button of buttons) button.setAttribute('aria-pressed', 'false');
    const ends = create(
      'small',
      {},
      create('span', {}, lowest ?? ''),
      create('span', {}, highest ?? ''),
    );
    return [
      create(
        'div',
        { className: isScale ? 'orvik-survey-scale' : 'orvik-survey-tags' },
        ...buttons,
      ),
      ...(lowest ? [ends] : []),
    ];
  }

  globalThis.ORVIKPluginSurveyUI = () => {
    // The cards on the page by survey id, shared by loading, closing and `hasOpen`.
    const open = new Map();

    function close(id) {
      open.get(id)?.remove();
      open.delete(id);
    }

    function loadUI({ formSchema, options }, utils) {
      const { id, title, thanks, submitText, refuseText, closeText, questions = [] } = formSchema;
      // Loading a survey that is already open replaces its card.
      close(id);
      // Copies, so that scores are written here and the caller's schema stays untouched.
      const answers = questions.map((question) => ({ ...question, score: undefined }));
      const fields = new Map();
      const submit = createButton(
        submitText,
        () => {
          const given = answers.filter(({ score }) => score !== undefined);
          utils.submit(id, Object.fromEntries(given.map((answer) => [answer.id, answer.score])));
          utils.setFrequency({ id, type: 'submit' });
          options.onSubmit?.();
          card.replaceChildren(create('p', { role: 'status', textContent: thanks }));
          setTimeout(close, 2500, id);
        },
        'orvik-survey-submit',
      );

      function update() {
        // `shown` holds question ids. It is worked out again after every choice, because one
        // answer can show or hide another question.
        const shown = utils.setLogicRules(answers);
        for (const [question, field] of fields) field.hidden = !shown.includes(question);
        submit.disabled = utils
          .setRequireLogicRules(answers)
          .some(({ id: question, required, score }) => {
            // An untouched question has undefined and emptied tags have a list of length 0. A
            // numeric score has no `length`, so a score of 0 counts as an answer.
            const isEmpty = score === undefined || score.length === 0;
            // A hidden question must not block sending, even if it is required.
            return required && isEmpty && shown.includes(question);
          });
      }

      for (const answer of answers) {
        const choices = createChoices(answer, (score) => {
          answer.score = score;
          update();
        });
        const legend = create('legend', { textContent: answer.title });
        fields.set(answer.id, create('fieldset', {}, legend, ...choices));
      }
      const closeButton = createButton('×', () => close(id), 'orvik-survey-close');
      closeButton.setAttribute('aria-label', closeText);
      const refuse = createButton(
        refuseText,
        () => {
          // A refusal is reported without a `type`, unlike opening and submitting; the close
          // button and Escape report nothing.
          utils.setFrequency({ id });
          close(id);
        },
        'orvik-survey-refuse',
      );
      const card = create(
        'section',
        { className: 'orvik-survey', ariaLabel: title },
        create('header', {}, create('strong', { textContent: title }), closeButton),
        ...fields.values(),
        create('footer', {}, refuse, submit),
      );
      card.onkeydown = ({ key }) => {
        if (key === 'Escape') close(id);
      };
      // Without a container from the caller, the card floats over the page body.
      card.classList.toggle('orvik-survey-floating', !options.mountContainer);
      (options.mountContainer ?? document.body).append(card);
      open.set(id, card);
      // Sets the first visibility and the submit button's state, which needs all fields to be in
      // place.
      update();
      utils.setFrequency({ id, type: 'open' });
      options.onSurveyMounted?.(true);
    }

    return { loadUI, hasOpen: (id) => open.has(id), destoryUI: close };
  };
})();
