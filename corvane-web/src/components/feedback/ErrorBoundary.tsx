import { Component, type ErrorInfo, type ReactNode } from 'react';

export interface ErrorBoundaryProps {
  children: ReactNode;
  fallback: (error: Error, thrown: unknown) => ReactNode;
  onDidCatchError?: (error: Error, info: ErrorInfo) => void;
}

const toError = (thrown: unknown) => (thrown instanceof Error ? thrown : new Error(String(thrown)));

/** Shows `fallback` once its children have thrown. To retry, remount it with a new `key`. */
export class ErrorBoundary extends Component<
  ErrorBoundaryProps,
  { error?: Error; thrown?: unknown }
> {
  override state: { error?: Error; thrown?: unknown } = {};

  static getDerivedStateFromError(thrown: unknown) {
    return { error: toError(thrown), thrown };
  }

  override componentDidCatch(thrown: unknown, info: ErrorInfo) {
    this.props.onDidCatchError?.(toError(thrown), info);
  }

  override render() {
    const { error, thrown } = this.state;
    return error ? this.props.fallback(error, thrown) : this.props.children;
  }
}
