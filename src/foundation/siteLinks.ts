/** The product's public website. Its pages take the interface language as a query parameter. */
export const SITE_ORIGIN: string = import.meta.env.SITE_ORIGIN;
/** Hosts shared conversations and the browser part of the sign-in. */
export const WEB_APP_ORIGIN: string = import.meta.env.WEB_APP_ORIGIN;

export const PLATFORM_DOWNLOAD_LINKS = {
  mac: `${SITE_ORIGIN}/download/mac`,
  windows: `${SITE_ORIGIN}/download/windows`,
  linux: `${SITE_ORIGIN}/download/linux`,
  ios: `${SITE_ORIGIN}/download/ios`,
  android: `${SITE_ORIGIN}/download/android`,
  generic: `${SITE_ORIGIN}/download`,
} as const;

export const helpCenterUrl = (locale: string) => siteUrl('/help', locale);
export const sharedLinksHelpUrl = (locale: string) => siteUrl('/help/shared-links', locale);
export const customInstructionsHelpUrl = (locale: string) => siteUrl('/help/custom-instructions', locale);
export const usageGuidelinesUrl = (locale: string) => siteUrl('/legal/usage-guidelines', locale);
export const termsUrl = (locale: string) => siteUrl('/legal/terms', locale);
export const privacyUrl = (locale: string) => siteUrl('/legal/privacy', locale);
export const aiMistakesUrl = (locale: string) => siteUrl('/blog/why-ai-makes-mistakes', locale);
export const shareCardReferralUrl = (locale: string) =>
  `${SITE_ORIGIN}/?ref=share-card&lang=${encodeURIComponent(locale)}`;

function siteUrl(path: string, locale: string): string {
  return `${SITE_ORIGIN}${path}?lang=${encodeURIComponent(locale)}`;
}
