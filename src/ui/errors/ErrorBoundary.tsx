import i18next from 'i18next'
import { Home } from 'lucide-react'
import { Component, type ErrorInfo, type ReactNode } from 'react'
import { AppButton } from '../controls/AppButton.tsx'
import { ErrorPanel } from './ErrorPanel.tsx'

interface ErrorBoundaryProps {
  /** Drawn in place of the recovery page; null draws nothing. */
  fallback?: ReactNode
  children: ReactNode
}

interface ErrorBoundaryState {
  hasError: boolean
  error: unknown
  errorInfo: ErrorInfo | null
}

const CALM: ErrorBoundaryState = { hasError: false, error: null, errorInfo: null }

/** Keeps what fails while drawing from taking the whole page with it. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, ErrorBoundaryState> {
  override state = CALM

  static getDerivedStateFromError(error: unknown): Partial<ErrorBoundaryState> {
    return { hasError: true, error }
  }

  override componentDidCatch(error: unknown, errorInfo: ErrorInfo) {
    console.error('ErrorBoundary caught an error:', error, errorInfo)
    this.setState({ errorInfo })
  }

  handleReset = () => this.setState(CALM)
  handleReload = () => location.reload()
  handleGoHome = () => location.assign('/')

  override render() {
    const { hasError, error } = this.state
    if (!hasError) return this.props.children
    if (this.props.fallback !== undefined) return this.props.fallback

    // Looked up directly: whatever provides texts to screens may be what has failed.
    const text = i18next.getFixedT(null, 'settings', 'errors')
    const message = error instanceof Error ? error.message : ''
    return (
      <ErrorPanel
        title={text('title')}
        body={text('description')}
        detailsLabel={text('detailsTitle')}
        message={message || text('unknown')}
        support={text('persist')}
        actions={
          <>
            <AppButton variant="brand" onClick={this.handleReset}>
              {text('tryAgain')}
            </AppButton>
            <AppButton onClick={this.handleReload}>{text('reload')}</AppButton>
            <AppButton onClick={this.handleGoHome}>
              <Home aria-hidden="true" size={20} />
              {text('goHome')}
            </AppButton>
          </>
        }
      />
    )
  }
}
