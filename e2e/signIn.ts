import type { RunningApp } from './app';

const PASSWORD = 'correct horse battery';

/** Creates an account as a newcomer does, and waits until the app has started again in it. */
export async function signUp(app: RunningApp, email = 'mara@example.com', name = 'Mara Lindqvist'): Promise<void> {
  const { page } = app;
  await page.getByRole('button', { name: 'Create an account' }).click();
  await page.getByRole('button', { name: 'Continue with email' }).click();
  await page.getByLabel('Name').fill(name);
  await fillInAndSubmit(app, 'Create Account', email, PASSWORD);
  await app.relaunched();
  await app.page.getByRole('button', { name }).waitFor();
}

/** Signs in to an account of `signUp`, and waits until the app has started again. */
export async function signIn(app: RunningApp, email = 'mara@example.com'): Promise<void> {
  await app.page.getByRole('button', { name: 'Continue with email' }).click();
  await fillInAndSubmit(app, 'Sign In', email, PASSWORD);
  await app.relaunched();
}

async function fillInAndSubmit({ page }: RunningApp, submit: string, email: string, password: string): Promise<void> {
  await page.getByLabel('Email', { exact: true }).fill(email);
  await page.getByLabel('Password', { exact: true }).fill(password);
  await page.getByRole('button', { name: submit, exact: true }).click();
}
