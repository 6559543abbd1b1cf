/*
 * Shows list rows, cards, toasts and a dropdown menu with fixed sample texts. The component keeps
 * no state of its own: what a press leads to is a toast, drawn elsewhere on the page by the toast
 * function. Rows that can be pressed share one handler, while the toast buttons each make their
 * own call, to show the plain, success and error kinds. The two variants of ListGroup stand in
 * blocks of their own, so that they can be compared.
 */
import { Bell, Check, Clock, Copy, Lock, LogOut, Pill, Reply, Trash2, Video } from 'lucide-react'
import { PersonAvatar } from '#ui/avatar/PersonAvatar.tsx'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '#ui/controls/DropdownMenu.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { toast } from '#ui/toast.ts'
import { KitBlock } from './KitBlock.tsx'
import { useKitTexts } from './kit-texts.ts'

/**
 * Whether a row gets an onClick is part of what is shown: the rows with coloured tiles and the
 * wrapping row have none, so they stand as plain information. The disabled row does get the
 * handler, which leaves it to the disabled prop to hold presses back. Icons that point somewhere,
 * such as those for reply and sign out, are mirrored in right-to-left text; a bell or a lock has
 * no direction and stays as it is.
 */
export function ListsSection() {
  const text = useKitTexts()
  // One handler for the rows, so a press on any of them gives the same toast and shows that it
  // arrived. The new version button does not use it, since its toast also needs an action. The
  // handler of that action returns undefined: the button is there to be seen, and pressing it
  // updates nothing. The error toast carries a description instead, which gives it a second line
  // of text.
  const say = () => toast(text.newVersion)
  return (
    <>
      <KitBlock title="ListGroup “list”, ListRow">
        <ListGroup variant="list" caption={text.account}>
          <ListRow
            icon={<Bell />}
            title={text.notifications}
            caption={text.notificationsCaption}
            trailing={text.on}
            onClick={say}
          />
          <ListRow
            leading={<PersonAvatar name={text.sara} />}
            title={text.sara}
            caption={text.saraCaption}
            trailing={<Badge tone="sage">{text.connected}</Badge>}
            chevron={false}
            onClick={say}
          />
          <ListRow
            icon={<Lock />}
            title={text.appLock}
            trailing={text.off}
            disabled
            onClick={say}
          />
          <ListRow
            icon={<LogOut className="rtl:-scale-x-100" />}
            title={text.signOut}
            tone="danger"
            chevron={false}
            onClick={say}
          />
        </ListGroup>
      </KitBlock>
      <KitBlock title="ListGroup “card” · Card">
        <ListGroup>
          <ListRow
            leading={<PersonAvatar name={text.nika} tone="honey" />}
            title={text.nika}
            caption={<DotJoined parts={[text.age, text.practiceDone]} />}
            onClick={say}
          />
          <ListRow title={text.firstNameHint} caption={text.enoughBody} wrap />
        </ListGroup>
        <Card tone="sage">
          <p className="font-bold text-sage-text">{text.enough}</p>
          <MutedText className="text-text-secondary">{text.enoughBody}</MutedText>
        </Card>
        <Card>{text.start}</Card>
      </KitBlock>
      <KitBlock title="ListRow tileTone · Card “honey”">
        <ListGroup variant="list">
          <ListRow
            icon={<Pill />}
            tileTone="cream"
            title={text.medications}
            trailing={text.notYet}
          />
          <ListRow icon={<Video />} tileTone="info" title={text.speech} trailing={text.online} />
          <ListRow icon={<Check />} tileTone="success" title={text.practice} trailing={text.done} />
          <ListRow icon={<Clock />} tileTone="honey" title={text.deadline} trailing={text.soon} />
        </ListGroup>
        <Card tone="honey">
          <p className="font-bold text-heading">{text.practice}</p>
          <MutedText>{text.tenMinutes}</MutedText>
        </Card>
      </KitBlock>
      <KitBlock title="Toast: plain · success · error with action · DropdownMenu">
        <div className="flex flex-wrap gap-2.5">
          <AppButton
            size="sm"
            onClick={() =>
              toast(text.newVersion, { action: { label: text.update, onClick: () => undefined } })
            }
          >
            {text.newVersion}
          </AppButton>
          <AppButton size="sm" onClick={() => toast.success(text.languageSet)}>
            {text.languageSet}
          </AppButton>
          <AppButton
            size="sm"
            onClick={() => toast.error(text.notDeleted, { description: text.tryLater })}
          >
            {text.notDeleted}
          </AppButton>
          <DropdownMenu>
            <DropdownMenuTrigger asChild>
              <AppButton size="sm">{text.menu}</AppButton>
            </DropdownMenuTrigger>
            <DropdownMenuContent align="start" className="w-52">
              <DropdownMenuItem>
                <Reply className="rtl:-scale-x-100" />
                {text.reply}
              </DropdownMenuItem>
              <DropdownMenuItem>
                <Copy />
                {text.copy}
              </DropdownMenuItem>
              <DropdownMenuItem inset disabled>
                {text.edit}
              </DropdownMenuItem>
              <DropdownMenuItem variant="destructive">
                <Trash2 />
                {text.delete}
              </DropdownMenuItem>
            </DropdownMenuContent>
          </DropdownMenu>
        </div>
      </KitBlock>
    </>
  )
}
