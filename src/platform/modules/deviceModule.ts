/** A place for a module of the device's maker; empty on every other device. */
export interface DeviceModule<Module> {
  get(): Module | undefined;
  register(module: Module | undefined): void;
}

/**
 * A device's shell gives a module to the page as a global of this name, before or after the register starts. It goes
 * before one that the register has registered itself.
 */
export function deviceModule<Module>(name: string): DeviceModule<Module> {
  let registered: Module | undefined;
  return {
    get: () => ((globalThis as Record<string, unknown>)[name] as Module | undefined) ?? registered,
    register: (module) => {
      registered = module;
    },
  };
}
