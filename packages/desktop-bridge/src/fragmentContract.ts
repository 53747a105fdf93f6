/** What a namespace of the bridge offers to pages: its methods, and the events that it pushes. */
export interface FragmentContract {
  methods: object;
  events: object;
}

export type EventName<Contract extends FragmentContract> = keyof Contract['events'] & string;

/** The arguments of an event, as the contract lists them. */
export type EventArguments<
  Contract extends FragmentContract,
  Name extends EventName<Contract>,
> = Contract['events'][Name] extends readonly unknown[] ? Contract['events'][Name] : never;
