/** A place that a shell may fill at run time with a module of the device's maker; empty on every other device. */
export interface DeviceModule<Module> {
  get(): Module | undefined;
  register(module: Module | undefined): void;
}

export function deviceModule<Module>(): DeviceModule<Module> {
  let current: Module | undefined;
  return {
    get: () => current,
    register: (module) => {
      current = module;
    },
  };
}
