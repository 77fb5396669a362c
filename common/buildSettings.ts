/// <reference types="vite/client" />

// Build-time settings. They are defined in scripts/buildSettings.mjs.

/** The version in package.json. */
export const APP_VERSION: string = import.meta.env.APP_VERSION;

/** The URL of the cloud if the build sets none. */
export const DEFAULT_API_BASE_URL = 'http://127.0.0.1:8080';

export const API_BASE_URL: string = import.meta.env.API_BASE_URL;

/** An origin without a path. The host derives the key of the stored session from it. */
export const AUTH_BACKEND_URL: string = import.meta.env.AUTH_BACKEND_URL;

export const AUTH_BACKEND_PUBLIC_KEY: string = import.meta.env.AUTH_BACKEND_PUBLIC_KEY;
