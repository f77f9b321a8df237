type Keyboards = typeof import('./default');
type Mice = typeof import('./mouse');

type FunctionsOf<Module> = {
  [Name in keyof Module]: Module[Name] extends (...args: never[]) => unknown ? Name : never;
}[keyof Module];

/** Everything that a device can be asked for by name. */
export type OperationName = FunctionsOf<Keyboards> | FunctionsOf<Mice>;

type Member<Module, Name> = Name extends keyof Module ? Module[Name] : never;
/** The function of a name, or both where keyboards and mice each have theirs. */
type Operation<Name> = Member<Keyboards, Name> | Member<Mice, Name>;

type AfterDevice<F> = F extends (device: HIDDevice, ...args: infer Args) => unknown ? Args : never;
type AfterConfig<Args> = Args extends [unknown?, ...infer Rest] ? Rest : never;

/** What an operation takes after the bare device. */
export type BareArguments<Name extends OperationName> = AfterDevice<Operation<Name>>;
/** What an operation takes after the device and its model's record. */
export type OperationArguments<Name extends OperationName> = AfterConfig<BareArguments<Name>>;

type Answer<F> = F extends (...args: never[]) => infer Result ? Awaited<Result> : never;

/** Operations that answer whether the device did what it was told; the others read. */
export type CommandName = {
  [Name in OperationName]: [Answer<Operation<Name>>] extends [boolean] ? Name : never;
}[OperationName];

export type OperationResult<Name extends OperationName> = Name extends CommandName
  ? boolean
  : Answer<Operation<Name>> | null;

/** One command with all that it takes. */
export type Command = {
  [Name in CommandName]: [name: Name, ...args: OperationArguments<Name>];
}[CommandName];
