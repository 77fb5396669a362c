/*
 * Keeps a rendering error in one part of the page from removing the rest. React first turns the
 * error into state, which makes `render` show the fallback, and then has it logged. The children
 * come back when the fallback calls `retry` or a reset key changes.
 */
import { Component, type ErrorInfo, type ReactNode } from 'react';
import { errorMessage } from '../../common/errorMessage';

interface ErrorBoundaryProps {
  children: ReactNode;
  /** Names the children in the log. */
  context?: string;
  /** When one of these changes, the children are rendered again after an error. */
  resetKeys?: readonly unknown[];
  fallback: (error: Error, retry: () => void) => ReactNode;
}

/** Renders `fallback` in place of children that throw while rendering. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, { error: Error | null }> {
  override state: { error: Error | null } = { error: null };

  static getDerivedStateFromError(error: unknown) {
    // Anything can be thrown, but `fallback` is promised an `Error`: `throw 'oops'` arrives as
    // `new Error('oops')`.
    return { error: error instanceof Error ? error : new Error(String(error)) };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    const { context } = this.props;
    const message = errorMessage(error);
    console.error(
      `[ErrorBoundary]${context ? ` [${context}]` : ''} render error: ${message}\nComponent stack:${componentStack ?? ' (unavailable)'}`,
      error,
    );
  }

  override componentDidUpdate(previous: ErrorBoundaryProps) {
    // Checking for an error first ends the cycle: the reset clears it, so the update that follows
    // doesn't reset again.
    if (this.state.error && arraysDiffer(previous.resetKeys, this.props.resetKeys)) this.reset();
  }

  /**
   * An arrow function, because `fallback` receives it detached from the instance.
   */
  reset = () => this.setState({ error: null });

  override render() {
    const { error } = this.state;
    return error ? this.props.fallback(error, this.reset) : this.props.children;
  }
}

function arraysDiffer(a: readonly unknown[] = [], b: readonly unknown[] = []): boolean {
  // Compares the entries, not the arrays, so a new array with equal entries on each render resets
  // nothing. Missing keys count as an empty list.
  return a.length !== b.length || a.some((value, index) => !Object.is(value, b[index]));
}
