/** The home surface: a greeting and the message field. */
export function WelcomeScreen(): React.ReactNode {
  throw new Error('WelcomeScreen is not built yet');
}
