import { vi } from 'vitest';

// One process runs many test files, since each new one would load all packages again. What a file changed goes with it.
vi.resetModules();
vi.unstubAllGlobals();
vi.useRealTimers();
