/// <reference types="vite/client" />

// The values that are fixed when the app is built; scripts/buildSettings.mjs says where they come from.

/** That of the package. */
export const APP_VERSION: string = import.meta.env.APP_VERSION;

/** Where the cloud is when the build names no address. */
export const DEFAULT_API_BASE_URL = 'http://127.0.0.1:8080';

export const API_BASE_URL: string = import.meta.env.API_BASE_URL;

/** An origin without a path: the host derives the key of the stored session from it. */
export const AUTH_BACKEND_URL: string = import.meta.env.AUTH_BACKEND_URL;

export const AUTH_BACKEND_PUBLIC_KEY: string = import.meta.env.AUTH_BACKEND_PUBLIC_KEY;
