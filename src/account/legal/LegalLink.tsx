import type { ReactNode } from 'react'
import { Link } from 'react-router'
import { profile } from '#core/config/profile.ts'
import { FROM_HERE, type LegalDoc, type LegalViewer, legalRoute } from './legal-route.ts'

interface LegalLinkProps {
  doc: LegalDoc
  viewer: LegalViewer
  children: ReactNode
}

const LOOK =
  'font-semibold text-teal underline decoration-info-border underline-offset-4 hover:decoration-current'

/** The name of a legal document inside a line of text; a link if the build has an address for it. */
export function LegalLink({ doc, viewer, children }: LegalLinkProps) {
  const path = legalRoute(doc, viewer)
  const address = profile.legalUrls[doc]
  if (path) {
    return (
      <Link to={path} state={FROM_HERE} className={LOOK}>
        {children}
      </Link>
    )
  }
  if (!address) return children
  return (
    <a href={address} target="_blank" rel="noopener noreferrer" className={LOOK}>
      {children}
    </a>
  )
}
