import { createFakeStorage } from './src/foundation/device/createFakeStorage.testing';

// Test files run side by side under one origin, so each gets its own storage. Otherwise a language that one sets would
// also apply to the others.
Object.defineProperty(window, 'localStorage', { value: createFakeStorage(), configurable: true });
